import { useKernel } from '@vorn/kernel/react';
import type { ToastAction } from '@vorn/plugin-shell/contracts';
import { useCallback } from 'react';

/** Runs the command behind a button, a toast or a notice. */
export function useRunCommand(): (action: Pick<ToastAction, 'command' | 'input'>) => void {
  const { commands, kernelSdk } = useKernel();
  return useCallback(
    ({ command, input }) => {
      commands.execute(command, input).catch((error: unknown) => {
        kernelSdk.logger.error(`Command "${command}" failed`, error);
      });
    },
    [commands, kernelSdk],
  );
}
