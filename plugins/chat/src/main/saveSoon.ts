import type { PluginSdk } from '@vorn/kernel';

const LONGEST_WAIT_MS = 200;
/** A full disk has room again at some time. */
const RETRY_MS = 2000;

/** Answers what to call after each change: typing then costs a few writes a second, and the last one is never missed. */
export function saveSoon(sdk: PluginSdk, save: () => void): () => void {
  let timer: NodeJS.Timeout | undefined;
  let isOver = false;
  let isFailing = false;
  const saveNow = () => {
    clearTimeout(timer);
    timer = undefined;
    try {
      save();
      isFailing = false;
    } catch (error) {
      if (!isFailing) sdk.logger.warn('Could not save what was written in the chats', error);
      isFailing = true;
      if (!isOver) timer = setTimeout(saveNow, RETRY_MS);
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
