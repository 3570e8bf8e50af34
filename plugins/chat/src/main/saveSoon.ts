import type { PluginSdk } from '@vorn/kernel';

const LONGEST_WAIT_MS = 200;

/** Answers what to call after each change: typing then costs a few writes a second, and the last one is never missed. */
export function saveSoon(sdk: PluginSdk, save: () => void): () => void {
  let timer: NodeJS.Timeout | undefined;
  let isOver = false;
  const saveNow = () => {
    clearTimeout(timer);
    timer = undefined;
    try {
      save();
    } catch (error) {
      sdk.logger.warn('Could not save what was written in the chats', error);
    }
  };
  sdk.onDispose(() => {
    isOver = true;
    if (timer) saveNow();
  });
  return () => {
    if (!isOver) timer ??= setTimeout(saveNow, LONGEST_WAIT_MS);
  };
}
