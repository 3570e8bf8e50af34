/*
 * Carries messages, requests and ports between one main end and the window ends connected to it,
 * without leaving the process. The ends share the closure's state: main's `handle` fills the map
 * that a window's `request` looks in, and `connectRenderer` adds the registry that main's `send`
 * walks. Sent messages and opened ports are delivered in a later microtask and tracked in
 * `pending`, which `flush` drains. Requests are awaited by their caller and are not tracked.
 */
import { invokeHandler, unwrapReply, type ReplyEnvelope } from '../replies';
import { createBufferedPort } from './BufferedPort';
import { ChannelListenerRegistry } from './ChannelListenerRegistry';
import { wrapDomPort } from './pagePorts';
import type {
  MainTransport,
  RequestHandler,
  SendOptions,
  TransportOrigin,
  TransportPortHandler,
  WindowTransport,
} from './types';

const main: { process: 'main' } = { process: 'main' };

const logListenerError = (channel: string, error: unknown) => console.error(`A listener of "${channel}" failed`, error);

export interface InMemoryTransport {
  main: Required<MainTransport>;
  connectRenderer(windowId: string): Required<WindowTransport>;
}

/** Joins kernels that run in one page or one process. As between processes, each gets copies of what is sent. */
export function createInMemoryTransport(): InMemoryTransport {
  const handlers = new Map<string, RequestHandler>();
  const mainListeners = new ChannelListenerRegistry(logListenerError);
  const windows = new Map<string, ChannelListenerRegistry>();
  const pending = new Set<Promise<void>>();
  let portHandler: TransportPortHandler | undefined;

  const deliverLater = (deliver: () => void) => {
    const delivery = Promise.resolve()
      .then(deliver)
      .finally(() => pending.delete(delivery));
    pending.add(delivery);
  };
  const flush = async () => {
    // A delivery may queue further ones, which the running `Promise.all` does not include, so the
    // set is checked again until it is empty.
    while (pending.size > 0) await Promise.all(pending);
  };

  const mainEnd: Required<MainTransport> = {
    origin: main,
    flush,
    request: () => Promise.reject(new Error('Main cannot make requests to renderers.')),
    handle(channel, handler) {
      handlers.set(channel, handler);
      return () => {
        if (handlers.get(channel) === handler) handlers.delete(channel);
      };
    },
    send(channel, payload, { toWindow, exceptWindow }: SendOptions = {}) {
      // Copied at once, so that what the sender changes afterwards does not reach the windows; the
      // second copy below keeps two windows from sharing one object.
      const sent: unknown = structuredClone(payload);
      deliverLater(() => {
        for (const [windowId, listeners] of windows) {
          // With windows `w1` and `w2`, `exceptWindow: 'w1'` reaches `w2` alone, and so does
          // `toWindow: 'w2'`. Naming the same window in both reaches nobody.
          if (windowId === exceptWindow || (toWindow !== undefined && windowId !== toWindow)) continue;
          listeners.deliver(channel, structuredClone(sent), main);
        }
      });
    },
    on: (channel, listener) => mainListeners.add(channel, listener),
    onPort(handler) {
      portHandler = handler;
      return () => {
        if (portHandler === handler) portHandler = undefined;
      };
    },
  };

  const connectRenderer = (windowId: string): Required<WindowTransport> => {
    const origin: TransportOrigin & { process: 'renderer' } = { process: 'renderer', windowId };
    const listeners = new ChannelListenerRegistry(logListenerError);
    // Connecting an id a second time replaces its registry, and listeners on the earlier end hear
    // nothing more from main.
    windows.set(windowId, listeners);
    return {
      origin,
      flush,
      async request(channel, payload) {
        const sent: unknown = structuredClone(payload);
        // Puts the handler off to a later microtask, so it does not run inside the caller's own
        // call. The handler is looked up after that.
        await Promise.resolve();
        const reply = await invokeHandler(handlers.get(channel), channel, sent, origin);
        return unwrapReply(structuredClone(reply) as ReplyEnvelope);
      },
      handle() {
        throw new Error('Renderers do not handle requests.');
      },
      send(channel, payload) {
        const sent: unknown = structuredClone(payload);
        deliverLater(() => mainListeners.deliver(channel, sent, origin));
      },
      on: (channel, listener) => listeners.add(channel, listener),
      openPort(channel, payload, port) {
        const sent: unknown = structuredClone(payload);
        deliverLater(() => {
          if (portHandler) portHandler(channel, sent, createBufferedPort(wrapDomPort(port)), origin);
          else port.close();
        });
      },
    };
  };

  return { main: mainEnd, connectRenderer };
}
