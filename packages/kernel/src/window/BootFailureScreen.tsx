/*
 * Renders a notice that fills the window's height, with the error's message and a button that
 * calls `onReload`; it keeps no state and leaves the reloading to its caller.
 */
import { Button, Empty, EmptyContent, EmptyDescription, EmptyHeader, EmptyIcon, EmptyTitle } from '@vorn/ui';
import { TriangleAlert } from 'lucide-react';

/** What a window shows when its kernel could not start. */
export function BootFailureScreen({ error, onReload }: { error: unknown; onReload: () => void }) {
  // Something thrown that is not an `Error`, such as a plain string, is not shown as it is but
  // gets the general sentence below.
  const message = error instanceof Error ? error.message : '';
  return (
    <div className="flex min-h-dvh w-full items-center justify-center">
      <Empty data-qa-id="renderer-boot-failure">
        <EmptyHeader>
          <EmptyIcon variant="icon">
            <TriangleAlert aria-hidden />
          </EmptyIcon>
          <EmptyTitle>Vorn Zudovuz couldn't start this window</EmptyTitle>
          <EmptyDescription>{message || 'An unexpected error occurred.'}</EmptyDescription>
        </EmptyHeader>
        <EmptyContent className="flex-row justify-center">
          <Button data-qa-id="renderer-boot-reload" onClick={onReload}>
            Reload
          </Button>
        </EmptyContent>
      </Empty>
    </div>
  );
}
