import type { WindowRole } from '../builtin/windows';
import type { Disposer } from '../disposables';
import type { Platform } from '../keys/platform';
import type { ReplyEnvelope } from '../replies';

export interface WindowIdentity {
  /** `main` for the main window. */
  id: string;
  role: WindowRole;
  /** The contribution to `kernel/window-view` that a secondary window shows. */
  view?: string;
  params: Record<string, string>;
}

/**
 * All that the page of an app window has of the main process. To hand over a message port, the page posts the port to
 * its own window with `{ [PORT_MESSAGE]: { channel, payload } }`.
 */
export interface WindowBridge {
  readonly window: WindowIdentity;
  readonly platform: Platform;
  request(channel: string, payload?: unknown): Promise<ReplyEnvelope>;
  send(channel: string, payload?: unknown): void;
  /** Messages of the main process, in order. */
  on(listener: (channel: string, payload: unknown) => void): Disposer;
  /** A chord of the window's key bindings was pressed; the page did not get the key. */
  onShortcut(listener: (chord: string) => void): Disposer;
  /** Where a file lies that the person dropped or picked, or null. */
  getPathForFile(file: File): string | null;
}

export const PORT_MESSAGE = 'kernel:port';

declare global {
  /** Absent when the page runs in an ordinary browser. */
  var kernelBridge: WindowBridge | undefined;
}
