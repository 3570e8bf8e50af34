export interface Dispatcher {
  dispatch(options: object, handler: object): boolean;
}

/**
 * Node.js gives up on an answer that stays silent for five minutes, but a turn of the agent may think for longer. Pages
 * know no such limit and ignore this object.
 */
export const patientDispatcher: Dispatcher = {
  dispatch: (options, handler) => nodeDispatcher().dispatch({ ...options, headersTimeout: 0, bodyTimeout: 0 }, handler),
};

/** What carries the requests of Node.js. From 26 on, the place where older ones keep it holds only a wrapper. */
function nodeDispatcher(): Dispatcher {
  const kept = globalThis as unknown as Record<symbol, Dispatcher | undefined>;
  return (kept[Symbol.for('undici.globalDispatcher.2')] ?? kept[Symbol.for('undici.globalDispatcher.1')])!;
}

/** Connections of Node.js's own kind with other options, such as whom they trust. The library's would take 12 MB more. */
export function createDispatcher(options: object): Dispatcher {
  let own: Dispatcher | undefined;
  return {
    dispatch(request, handler) {
      // The first request brings along what it is made with.
      own ??= new (nodeDispatcher().constructor as new (options: object) => Dispatcher)(options);
      return own.dispatch(request, handler);
    },
  };
}

/**
 * A signal belongs into `init`. Node.js 20 may forget a request that only it was made from, and with it the signal, which
 * then ends nothing.
 */
export function sendWithoutTimeout(
  target: string | Request,
  init?: RequestInit,
  dispatcher: Dispatcher = patientDispatcher,
): Promise<Response> {
  return fetch(target, { ...init, duplex: 'half', dispatcher } as RequestInit);
}
