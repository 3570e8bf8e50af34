import { messageOf, type PluginSdk } from '@vorn/kernel';
import { warnOfUnsavedWords } from '@vorn/plugin-shell/contracts';

const LONGEST_WAIT_MS = 200;
/** A full disk has room again at some time. */
const RETRY_MS = 2000;

export interface Saver {
  /** After each change: typing then costs a few writes a second, and the last one is never missed. */
  soon(): void;
  /** Before something is shown as kept. */
  now(): void;
}

function tellOfFailure(sdk: PluginSdk, error: unknown): void {
  sdk.logger.warn('Could not save what was written in the chats', error);
  warnOfUnsavedWords(sdk, messageOf(error, 'Its file could not be written.'));
}

export function saveSoon(sdk: PluginSdk, save: () => void): Saver {
  let timer: NodeJS.Timeout | undefined;
  let isOver = false;
  let isFailing = false;
  const now = () => {
    clearTimeout(timer);
    timer = undefined;
    try {
      save();
      isFailing = false;
    } catch (error) {
      if (!isFailing) tellOfFailure(sdk, error);
      isFailing = true;
      if (!isOver) timer = setTimeout(now, RETRY_MS);
    }
  };
  sdk.onDispose(() => {
    isOver = true;
    if (timer) now();
  });
  const soon = () => {
    if (!isOver) timer ??= setTimeout(now, LONGEST_WAIT_MS);
  };
  return { soon, now };
}
