import type { MainTransport } from '../transport/types';

/**
 * Lets windows load while the plugins are still being activated: what they ask is answered once `activation` has settled,
 * so that their plugins find the main process's objects from the first line on.
 */
export function answerWhenActive(transport: MainTransport, activation: () => Promise<unknown>): MainTransport {
  return {
    origin: transport.origin,
    request: (channel, payload) => transport.request(channel, payload),
    send: (channel, payload, options) => transport.send(channel, payload, options),
    on: (channel, listener) => transport.on(channel, listener),
    onPort: (handler) => transport.onPort(handler),
    flush: async () => transport.flush?.(),
    handle: (channel, handler) =>
      transport.handle(channel, async (payload, origin) => {
        await activation();
        return handler(payload, origin);
      }),
  };
}
