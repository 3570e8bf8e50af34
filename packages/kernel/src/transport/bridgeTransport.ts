import type { WindowRole } from '../builtin/windows';
import type { Disposer } from '../disposables';
import type { Platform } from '../keys/platform';
import { unwrapReply, type ReplyEnvelope } from '../replies';
import { ChannelListenerRegistry } from './ChannelListenerRegistry';
import type { PagePort, WindowTransport } from './types';

/** Who a window is. */
export interface WindowIdentity {
  id: string;
  role: WindowRole;
  /** The contribution to `kernel/window-view` that a secondary window shows. */
  view?: string;
  params: Record<string, string>;
}

/** What a window of the desktop app finds as the global `kernelBridge`: its only way to the main process. */
export interface KernelBridge {
  readonly window: WindowIdentity;
  readonly platform: Platform;
  request(channel: string, payload: unknown): Promise<ReplyEnvelope>;
  send(channel: string, payload: unknown): void;
  on(listener: (channel: string, payload: unknown) => void): Disposer;
  onShortcut(listener: (chord: string) => void): Disposer;
  /** Where a file that the user dropped or picked lies, or null when it is none of the disk. */
  getPathForFile(file: Blob): string | null;
}

/** The field of a message that a page posts to itself to hand a port to the bridge. */
export const PORT_MESSAGE_FIELD = 'kernel:port';

interface Page {
  location: { origin: string };
  postMessage(message: unknown, targetOrigin: string, transfer: PagePort[]): void;
}

/** A window's end of the link to the main process. */
export function createBridgeTransport(bridge: KernelBridge): WindowTransport {
  const listeners = new ChannelListenerRegistry((channel, error) =>
    console.error(`A listener of "${channel}" failed`, error),
  );
  bridge.on((channel, payload) => listeners.deliver(channel, payload, { process: 'main' }));
  return {
    origin: { process: 'renderer', windowId: bridge.window.id },
    request: async (channel, payload) => unwrapReply(await bridge.request(channel, payload)),
    handle() {
      throw new Error('Renderers do not handle requests.');
    },
    send: (channel, payload) => bridge.send(channel, payload),
    on: (channel, listener) => listeners.add(channel, listener),
    openPort(channel, payload, port) {
      const page = globalThis as unknown as Page;
      page.postMessage({ [PORT_MESSAGE_FIELD]: { channel, payload } }, page.location.origin, [port]);
    },
  };
}
