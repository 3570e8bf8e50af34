/*
 * Keeps one `Listeners` per channel name, so a message reaches just those added under its own
 * channel, and a channel without an entry drops it. Errors of a listener go to the one shared
 * callback, together with the channel's name.
 */
import type { Disposer } from '../disposables';
import { Listeners } from '../listeners';
import type { MessageListener, TransportOrigin } from './types';

/** The listeners of a transport's one-way messages, by channel. */
export class ChannelListenerRegistry {
  readonly #channels = new Map<string, Listeners<[payload: unknown, origin: TransportOrigin]>>();
  readonly #onError: (channel: string, error: unknown) => void;

  constructor(onError: (channel: string, error: unknown) => void) {
    this.#onError = onError;
  }

  add(channel: string, listener: MessageListener): Disposer {
    // The entry stays in the map when its last listener leaves, so a later `add` uses it again.
    const listeners = this.#channels.get(channel) ?? new Listeners((error) => this.#onError(channel, error));
    this.#channels.set(channel, listeners);
    return listeners.add(listener);
  }

  deliver(channel: string, payload: unknown, origin: TransportOrigin): void {
    this.#channels.get(channel)?.notify(payload, origin);
  }
}
