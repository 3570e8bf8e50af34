import { kernelWindowsObject, type PluginSdk } from '@vorn/kernel';
import { paneWindows, type RevealOutcome } from '@vorn/plugin-work-sessions/contracts';
import type { RevealRequest, RevealTarget, SavedRevealQueue } from './SavedRevealQueue';

type Message =
  | { id: string; windowId: string; chatId: string; target: RevealTarget }
  | { id: string; outcome: RevealOutcome };

/** A chat may have a window of its own. What is to be shown there is asked of that window. */
export class PaneWindowReveals {
  readonly #sdk: PluginSdk;
  readonly #reveals: SavedRevealQueue;
  readonly #channel = new BroadcastChannel('vorn.chat/reveals');
  #asked: { id: string; resolve: RevealRequest['resolve'] } | undefined;

  constructor(sdk: PluginSdk, reveals: SavedRevealQueue) {
    this.#sdk = sdk;
    this.#reveals = reveals;
    this.#channel.addEventListener('message', ({ data }: MessageEvent<Message>) => this.#hear(data));
  }

  /** Brings the pane's own window to the front, if it has one, and has it answer what waits for the chat. */
  async handOver(workSessionId: string, paneId: string, chatId: string): Promise<void> {
    const windows = this.#sdk.domainObjects.get(kernelWindowsObject);
    const entry =
      windows &&
      paneWindows(windows.getState()).find((one) => one.workSessionId === workSessionId && one.paneId === paneId);
    const request = entry && this.#reveals.pending(chatId);
    if (!request) return;
    const { windowId, hidden } = entry;
    if (hidden) await windows.methods.setHidden({ windowId, hidden: false });
    await windows.methods.focus({ windowId });
    // That window knows better when to give up.
    this.#reveals.keepWaiting(chatId);
    const id = crypto.randomUUID();
    this.#asked = { id, resolve: request.resolve };
    this.#send({ id, windowId, chatId, target: request.target });
  }

  dispose(): void {
    this.#channel.close();
  }

  #send(message: Message): void {
    this.#channel.postMessage(message);
  }

  #hear(message: Message): void {
    const { id } = message;
    if ('outcome' in message) {
      if (this.#asked?.id === id) this.#asked.resolve(message.outcome);
    } else if (message.windowId === this.#sdk.windowId) {
      void this.#reveals.request(message.chatId, message.target).then((outcome) => this.#send({ id, outcome }));
    }
  }
}
