import { messageOf, type PluginSdk } from '@vorn/kernel';
import { warnOfUnsavedWords } from '@vorn/plugin-shell/contracts';

/** What is typed at one go is saved at one go. */
const WAIT_MS = 10;
const LONGEST_PAUSE_MS = 200;
/** A full disk has room again at some time. */
const RETRY_MS = 2000;
/** Drafts and queued prompts fail together, and where some room comes and goes, again and again. */
const TELL_AGAIN_MS = 60_000;

const toldAt = new WeakMap<PluginSdk, number>();

export interface Saver {
  /** After each change. Saving takes a tenth of the time at most, and the last change is never missed. */
  soon(): void;
  /** Before something is shown as kept. */
  now(): void;
}

function tellOfFailure(sdk: PluginSdk, error: unknown): void {
  sdk.logger.warn('Could not save what was written in the chats', error);
  const now = performance.now();
  if (now - (toldAt.get(sdk) ?? -Infinity) < TELL_AGAIN_MS) return;
  toldAt.set(sdk, now);
  warnOfUnsavedWords(sdk, messageOf(error, 'Its file could not be written.'));
}

export function saveSoon(sdk: PluginSdk, save: () => void): Saver {
  let timer: NodeJS.Timeout | undefined;
  let isOver = false;
  let isFailing = false;
  let savesAgainAt = 0;
  const now = () => {
    clearTimeout(timer);
    timer = undefined;
    const start = performance.now();
    try {
      save();
      isFailing = false;
    } catch (error) {
      if (!isFailing) tellOfFailure(sdk, error);
      isFailing = true;
      if (!isOver) timer = setTimeout(now, RETRY_MS);
    }
    const end = performance.now();
    savesAgainAt = end + Math.min(10 * (end - start), LONGEST_PAUSE_MS);
  };
  sdk.onDispose(() => {
    isOver = true;
    if (timer) now();
  });
  const soon = () => {
    if (!isOver) timer ??= setTimeout(now, Math.max(WAIT_MS, savesAgainAt - performance.now()));
  };
  return { soon, now };
}
