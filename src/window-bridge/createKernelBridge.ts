import type { PageBridge } from '@vorn/desktop-shell/page';
import type { KernelBridge, ReplyEnvelope } from '@vorn/kernel';
import type { Platform } from '@vorn/kernel/keys';
import { parseWindowArguments } from './windowIdentity';

/** `operatingSystem` as Node.js names it. */
export function bridgePlatform(operatingSystem: string): Platform {
  if (operatingSystem === 'darwin') return 'mac';
  return operatingSystem === 'win32' ? 'windows' : 'linux';
}

/** What the page has of the main process, over the connection that the desktop shell gives it. */
export function createKernelBridge(shell: PageBridge): KernelBridge {
  /** Hears one kind of message. What is not as it should be reaches nobody. */
  const listenTo = (channel: string, listener: (message: Record<string, unknown>) => void) =>
    shell.onMessage((messageChannel, message) => {
      if (messageChannel === channel && typeof message === 'object' && message !== null) {
        listener(message as Record<string, unknown>);
      }
    });
  return {
    window: parseWindowArguments(shell.arguments),
    platform: bridgePlatform(shell.operatingSystem),
    request: (channel, payload) => shell.request('kernel:request', { channel, payload }) as Promise<ReplyEnvelope>,
    send: (channel, payload) => shell.send('kernel:message', { channel, payload }),
    on: (listener) =>
      listenTo('kernel:event', ({ channel, payload }) => {
        if (typeof channel === 'string') listener(channel, payload);
      }),
    onShortcut(listener) {
      const ignorePage = shell.onChord(listener);
      // Those of the frames in the page come by way of the main process.
      const ignoreFrames = listenTo('shortcuts:triggered', ({ chord }) => {
        if (typeof chord === 'string') listener(chord);
      });
      return () => {
        ignorePage();
        ignoreFrames();
      };
    },
    getPathForFile: (file) => (file instanceof File ? shell.pathOfFile(file) : null),
  };
}
