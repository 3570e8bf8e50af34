import { useContributions } from '@vorn/kernel/react';
import { toolRendererPoint } from '@vorn/plugin-chat/contracts';
import { Button, Spinner } from '@vorn/ui';
import { ThreadErrorRow } from '../actions/MessageErrors';
import { CollapsibleMemoryProvider } from '../parts/activity-view/collapsibleMemory';
import { setToolRenderers } from '../parts/tools/toolTraits';
import { useOlderHistoryStatus, useSessionExtrasValue } from '../runtime/thread/sessionExtras';
import { MessageRows } from './MessageRows';

function OlderHistoryStatus() {
  const status = useOlderHistoryStatus();
  const refresh = useSessionExtrasValue((extras) => extras.refresh);
  if (status === 'complete') return null;
  return (
    <div
      role="status"
      data-slot="older-history-status"
      className="flex items-center justify-center gap-2 text-xs text-muted-foreground"
    >
      {status === 'loading' ? (
        <>
          <Spinner className="size-3" />
          Loading earlier messages…
        </>
      ) : (
        <>
          Couldn&apos;t load earlier messages.
          <Button variant="link" className="text-xs" onClick={() => void refresh?.()}>
            Retry
          </Button>
        </>
      )}
    </div>
  );
}

/** The transcript itself, for the views around it. */
export function ThreadMessages() {
  const renderers = useContributions(toolRendererPoint);
  setToolRenderers(renderers);
  return (
    <CollapsibleMemoryProvider>
      <OlderHistoryStatus />
      <MessageRows />
      <ThreadErrorRow />
    </CollapsibleMemoryProvider>
  );
}
