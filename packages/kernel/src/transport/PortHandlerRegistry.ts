import type { Disposer } from '../disposables';
import { KernelError } from '../errors';
import type { BufferedPort } from './BufferedPort';
import type { TransportOrigin } from './types';

export interface PortContext {
  pluginId: string;
  /** The window that opened the port. */
  windowId: string;
}

export type PortHandler = (port: BufferedPort, payload: unknown, context: PortContext) => void;

/** The main process's handlers of the ports that windows open, by `<pluginId>/<name>`. */
export class PortHandlerRegistry {
  readonly #handlers = new Map<string, PortHandler>();
  readonly #onError: (name: string, error: unknown) => void;

  constructor(onError: (name: string, error: unknown) => void = () => {}) {
    this.#onError = onError;
  }

  handle(name: string, handler: PortHandler): Disposer {
    if (this.#handlers.has(name)) throw new KernelError('CONFLICT', `Port "${name}" already has a handler.`);
    this.#handlers.set(name, handler);
    return () => {
      if (this.#handlers.get(name) === handler) this.#handlers.delete(name);
    };
  }

  /** Hands a port to its handler; a port that nobody wants is closed. */
  dispatch(name: string, payload: unknown, port: BufferedPort, origin: TransportOrigin): void {
    const handler = this.#handlers.get(name);
    const slash = name.indexOf('/');
    if (!handler || slash < 1 || origin.process !== 'renderer') return port.close();
    try {
      handler(port, payload, { pluginId: name.slice(0, slash), windowId: origin.windowId });
    } catch (error) {
      port.close();
      this.#onError(name, error);
    }
  }
}
