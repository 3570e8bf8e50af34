import { useSdk } from '@vorn/kernel/react';

/** Runs what nobody waits for: the controls follow the state that the kernel publishes. */
export function useAction() {
  const { logger } = useSdk();
  return (failure: string, call: Promise<unknown> | undefined): void =>
    void call?.catch((error: unknown) => logger.error(failure, error));
}
