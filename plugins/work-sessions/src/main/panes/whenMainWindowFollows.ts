import { type DomainObjectHandle, kernelWindowsObject } from '@vorn/kernel';

/** A page that is busy, or a desktop that gives no window the focus, keeps nobody waiting for longer. */
const PATIENCE_MS = 1500;

/** Settles once the keyboard has gone from a window to the main one, and both pages know. */
export function whenMainWindowFollows(
  windows: DomainObjectHandle<typeof kernelWindowsObject>,
  windowId: string,
): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      void stop();
      clearTimeout(limit);
      resolve();
    };
    const stop = windows.subscribe(({ windows: open }) => {
      const hasCome = Object.values(open).some(({ role, focused }) => role === 'main' && focused);
      if (hasCome && !open[windowId]?.focused) end();
    });
    const limit = setTimeout(end, PATIENCE_MS);
  });
}
