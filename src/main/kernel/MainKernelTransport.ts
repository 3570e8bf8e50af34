/*
 * Connects the kernel to the pages of the attached windows. What a page sends arrives in an
 * envelope that names the kernel's channel; it is checked against the window's current URL and
 * then goes to a request handler, the listeners or the port handler, along with an origin that
 * names the window. Events go the other way, through `send`. A window gets them from
 * `attachWindow` until `detachWindow`, and the same map of windows answers lookups by id.
 */
import { isAppUrl } from '@vorn/addresses';
import type { ShellPort, ShellWindow } from '@vorn/desktop-shell';
import {
  ChannelListenerRegistry,
  createBufferedPort,
  invokeHandler,
  type MainTransport,
  type MessageListener,
  type ReplyEnvelope,
  type RequestHandler,
  type SendOptions,
  type TransportOrigin,
  type TransportPortHandler,
} from '@vorn/kernel';

interface IpcEnvelope {
  /** The kernel's own channel, within the few that the window bridge has. */
  channel: string;
  payload?: unknown;
}

/**
 * The message comes from a page, so it may have any shape. Null and undefined count as an empty
 * object, and a channel that is missing, empty or not a string makes the whole envelope undefined.
 * The payload passes on unchecked.
 */
function readEnvelope(message: unknown): IpcEnvelope | undefined {
  const { channel, payload } = (message ?? {}) as Partial<IpcEnvelope>;
  return typeof channel === 'string' && channel !== '' ? { channel, payload } : undefined;
}

const UNTRUSTED: ReplyEnvelope = {
  ok: false,
  error: { code: 'PERMISSION_DENIED', message: 'The IPC sender is not trusted.' },
};

/** The main process's end of the link to the windows: the only way by which a window reaches the kernel. */
export class MainKernelTransport implements MainTransport {
  readonly origin = { process: 'main' } as const;
  readonly #onError: (error: unknown) => void;
  /** In the order in which they opened, which is the order of delivery. */
  readonly #windows = new Map<string, { window: ShellWindow; detach: () => void }>();
  readonly #handlers = new Map<string, RequestHandler>();
  readonly #listeners: ChannelListenerRegistry;
  #portHandler?: TransportPortHandler;

  constructor(onError: (error: unknown) => void) {
    this.#onError = onError;
    this.#listeners = new ChannelListenerRegistry((_channel, error) => onError(error));
  }

  attachWindow(windowId: string, window: ShellWindow): void {
    // The id comes from whoever attaches the window, not from the message, so a page cannot speak
    // for another window.
    const origin = { process: 'renderer', windowId } as const;
    // The shell hears only the page in a window's main frame; that page must also be one of ours.
    const accept = (channel: string, expected: string, message: unknown) =>
      channel === expected && isAppUrl(window.url) ? readEnvelope(message) : undefined;

    window.setRequestHandler((channel, message) => {
      const envelope = accept(channel, 'kernel:request', message);
      return envelope ? this.#answer(envelope, origin) : UNTRUSTED;
    });
    const stop = [
      window.on('message', (channel, message) => {
        const envelope = accept(channel, 'kernel:message', message);
        if (envelope) this.#listeners.deliver(envelope.channel, envelope.payload, origin);
      }),
      window.on('port', (channel, message, port) => {
        const envelope = accept(channel, 'kernel:port', message);
        // A port that nobody takes is closed here: one with a refused envelope, and one that
        // arrives while no port handler is set.
        if (envelope && this.#portHandler) this.#handOver(envelope, port, origin);
        else port.close();
      }),
    ];
    this.#windows.set(windowId, { window, detach: () => stop.forEach((dispose) => dispose()) });
  }

  detachWindow(windowId: string): void {
    this.#windows.get(windowId)?.detach();
    this.#windows.delete(windowId);
  }

  windowOf(windowId: string): ShellWindow | undefined {
    return this.#windows.get(windowId)?.window;
  }

  windowIdOf(window: ShellWindow): string | undefined {
    return [...this.#windows].find(([, attached]) => attached.window === window)?.[0];
  }

  request(): Promise<never> {
    return Promise.reject(new Error('Main cannot make requests to renderers.'));
  }

  handle(channel: string, handler: RequestHandler): () => void {
    this.#handlers.set(channel, handler);
    return () => {
      // A later `handle` for the same channel replaces the earlier handler. The comparison keeps
      // the earlier one's stop function from removing its successor.
      if (this.#handlers.get(channel) === handler) this.#handlers.delete(channel);
    };
  }

  on(channel: string, listener: MessageListener): () => void {
    return this.#listeners.add(channel, listener);
  }

  onPort(handler: TransportPortHandler): () => void {
    this.#portHandler = handler;
    return () => {
      if (this.#portHandler === handler) this.#portHandler = undefined;
    };
  }

  send(channel: string, payload: unknown, { toWindow, exceptWindow }: SendOptions = {}): void {
    for (const [windowId, { window }] of this.#windows) {
      // Both conditions must hold. With `main`, `w1` and `w2` attached, `exceptWindow: 'w1'`
      // reaches `main` and `w2`, and no options reach all three. Naming the same window in both
      // options reaches none.
      const isMeant = (toWindow === undefined || toWindow === windowId) && windowId !== exceptWindow;
      if (isMeant && !window.isClosed) window.send('kernel:event', { channel, payload });
    }
  }

  /**
   * The handler may be undefined here; `invokeHandler` then answers with a `NOT_FOUND` error.
   */
  #answer({ channel, payload }: IpcEnvelope, origin: TransportOrigin): Promise<ReplyEnvelope> {
    return invokeHandler(this.#handlers.get(channel), channel, payload, origin, this.#onError);
  }

  #handOver({ channel, payload }: IpcEnvelope, port: ShellPort, origin: TransportOrigin): void {
    const buffered = createBufferedPort(port, this.#onError);
    try {
      this.#portHandler?.(channel, payload, buffered, origin);
    } catch (error) {
      // If the handler throws, the port is closed and the error reported, so it doesn't escape
      // into the shell's event.
      buffered.close();
      this.#onError(error);
    }
  }
}
