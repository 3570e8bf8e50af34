import type { Disposer } from '../disposables';
import { isMainTransport, type KernelTransport, type MainTransport, type WindowTransport } from './types';

interface Broadcast {
  number: number;
  payload: unknown;
}

/** Tells all windows what changed in the main process. The numbers say which changes a snapshot includes. */
class Broadcaster {
  readonly #transport: MainTransport;
  #number = 0;

  constructor(transport: MainTransport) {
    this.#transport = transport;
  }

  /** The number of the last change that was sent. */
  get number(): number {
    return this.#number;
  }

  send(channel: string, payload: unknown): void {
    this.#transport.send(channel, { number: ++this.#number, payload } satisfies Broadcast);
  }
}

/**
 * Hears the main process's changes in a window. Until the window has its first snapshot they are kept, because they may
 * overtake the snapshot on the way.
 */
class BroadcastReceiver {
  readonly #transport: WindowTransport;
  #held: { number: number; apply: () => void }[] | undefined = [];

  constructor(transport: WindowTransport) {
    this.#transport = transport;
  }

  on(channel: string, listener: (payload: unknown) => void): Disposer {
    return this.#transport.on(channel, (message) => {
      const { number, payload } = message as Broadcast;
      if (this.#held) this.#held.push({ number, apply: () => listener(payload) });
      else listener(payload);
    });
  }

  /** Applies the changes that the snapshot with this number does not include, and from now on each as it arrives. */
  catchUp(snapshotNumber: number): void {
    const held = this.#held ?? [];
    this.#held = undefined;
    for (const { number, apply } of held) if (number > snapshotNumber) apply();
  }
}

/** One kernel's end of the connection to the kernel of the other process. */
export type KernelLink =
  | { process: 'main'; transport: MainTransport; broadcasts: Broadcaster }
  | { process: 'renderer'; transport: WindowTransport; broadcasts: BroadcastReceiver };

export function createKernelLink(transport: KernelTransport): KernelLink {
  return isMainTransport(transport)
    ? { process: 'main', transport, broadcasts: new Broadcaster(transport) }
    : { process: 'renderer', transport, broadcasts: new BroadcastReceiver(transport) };
}
