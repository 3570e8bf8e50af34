import { kernelOsObject } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { runAction } from '@vorn/plugin-shell/contracts';
import { Button, revealActionTitle, SettingRow } from '@vorn/ui';
import type { ReactNode } from 'react';

export const FilePath = ({ children }: { children: string }) => (
  <span className="font-mono text-xs break-all">{children}</span>
);

interface FileRowProps {
  title: string;
  /** Under which the search finds it. */
  setting?: string;
  description: ReactNode;
  /** Without one there is nothing to show. */
  path: string | undefined;
  /** Titles the toast when the file manager does not open. */
  failure: string;
}

/** A file that people look up in its folder. */
export function FileRow({ title, setting, description, path, failure }: FileRowProps) {
  const sdk = useSdk();
  const system = useDomainObject(kernelOsObject);
  const show = () => void runAction(sdk, failure, () => path && system?.methods.showItemInFolder({ path }));
  return (
    <SettingRow title={title} description={description} {...(setting && { setting })}>
      <Button variant="outline" size="sm" disabled={!path || !system} onClick={show}>
        {revealActionTitle()}
      </Button>
    </SettingRow>
  );
}
