/*
 * Holds one binding relay at a time and passes its frames and its closing on to listeners that
 * stay registered when the binding is replaced. Incoming frames go through a queue that is drained
 * only while somebody listens; sending goes straight to the current binding. Closing is final:
 * afterwards send rejects and replace throws.
 */
import { Listeners } from '@vorn/kernel';
import type { BindingRelay } from '@vorn/notebook-client';

const CLOSED = 'The notebook relay is closed.';

/** The way to a notebook in the daemon. It can be laid anew while a page uses it. */
export class NotebookRelay {
  #current: BindingRelay;
  #isClosed = false;
  #detach: () => void = () => {};
  #waiting: Uint8Array[] = [];
  #isDelivering = false;
  readonly #frames: Listeners<[Uint8Array]>;
  readonly #closes: Listeners;

  constructor(relay: BindingRelay, onListenerError: (error: unknown) => void) {
    this.#frames = new Listeners(onListenerError);
    this.#closes = new Listeners(onListenerError);
    this.#current = relay;
    this.#attach(relay);
  }

  get info(): BindingRelay['info'] {
    return this.#current.info;
  }

  readonly send = async (frame: Uint8Array): Promise<void> => {
    if (this.#isClosed) throw new Error(CLOSED);
    await this.#current.send(frame);
  };

  /** Tells of all frames, also of those that came before anybody listened. */
  readonly onFrame = (listener: (frame: Uint8Array) => void): (() => void) => {
    const remove = this.#frames.add(listener);
    this.#deliver();
    return remove;
  };

  /** The daemon has closed the way. */
  readonly onClose = (listener: () => void): (() => void) => this.#closes.add(listener);

  replace(relay: BindingRelay): void {
    if (this.#isClosed) {
      // A relay that comes too late is closed at once, since nothing here will hold it.
      relay.close();
      throw new Error(CLOSED);
    }
    const previous = this.#current;
    // Detaching comes before closing the previous relay, or its end would be told to the close
    // listeners.
    this.#detach();
    this.#current = relay;
    // Frames of the old relay that nobody took are dropped, so they cannot mix with the new ones.
    this.#waiting = [];
    this.#attach(relay);
    previous.close();
  }

  readonly close = (): void => {
    if (this.#isClosed) return;
    this.#isClosed = true;
    this.#detach();
    this.#waiting = [];
    this.#current.close();
  };

  #attach(relay: BindingRelay): void {
    const stopFrames = relay.onFrame((frame) => {
      // The binding may use its memory again.
      this.#waiting.push(frame.slice());
      this.#deliver();
    });
    const stopClose = relay.onClose(() => this.#closes.notify());
    this.#detach = () => {
      stopFrames();
      stopClose();
    };
  }

  #deliver(): void {
    // A call made while frames go out returns here; the running loop picks up its frame, which
    // keeps the order.
    if (this.#isDelivering || this.#frames.size === 0) return;
    this.#isDelivering = true;
    for (let frame = this.#waiting.shift(); frame; frame = this.#waiting.shift()) this.#frames.notify(frame);
    this.#isDelivering = false;
  }
}
