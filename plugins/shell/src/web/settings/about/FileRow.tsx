import { kernelOsObject, messageOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { Button, revealActionTitle, SettingRow, toast } from '@vorn/ui';
import type { ReactNode } from 'react';

/** Does what a button promises, or says why it could not. */
export async function tryAction(title: string, action: () => Promise<unknown> | undefined): Promise<void> {
  try {
    await action();
  } catch (error) {
    toast.error(title, { description: messageOf(error, 'An unexpected error occurred.') });
  }
}

export const FilePath = ({ children }: { children: string }) => (
  <span className="font-mono text-xs break-all">{children}</span>
);

interface FileRowProps {
  title: string;
  description: ReactNode;
  /** Without one there is nothing to show. */
  path: string | undefined;
  /** Titles the toast when the file manager does not open. */
  failure: string;
}

/** A file that people look up in its folder. */
export function FileRow({ title, description, path, failure }: FileRowProps) {
  const system = useDomainObject(kernelOsObject);
  const show = () => void tryAction(failure, async () => path && system?.methods.showItemInFolder({ path }));
  return (
    <SettingRow title={title} description={description}>
      <Button variant="outline" size="sm" disabled={!path || !system} onClick={show}>
        {revealActionTitle()}
      </Button>
    </SettingRow>
  );
}
