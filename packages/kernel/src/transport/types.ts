import type { Disposer } from '../disposables';
import type { BufferedPort } from './BufferedPort';

/** Who is at the other end of a message or request. */
export type TransportOrigin = { process: 'main' } | { process: 'renderer'; windowId: string };

export type RequestHandler = (payload: unknown, origin: TransportOrigin) => unknown;
export type MessageListener = (payload: unknown, origin: TransportOrigin) => void;
export type TransportPortHandler = (
  channel: string,
  payload: unknown,
  port: BufferedPort,
  origin: TransportOrigin,
) => void;

export interface SendOptions {
  toWindow?: string;
  exceptWindow?: string;
}

/** A message port of a page. */
export type PagePort = InstanceType<typeof MessagePort>;

interface TransportEnd {
  on(channel: string, listener: MessageListener): Disposer;
  /** Settles when every queued delivery has run, where deliveries are queued in this process. */
  flush?(): Promise<void>;
}

export interface MainTransport extends TransportEnd {
  readonly origin: { process: 'main' };
  request(channel: string, payload: unknown): Promise<never>;
  /** A later handler replaces an earlier one. */
  handle(channel: string, handler: RequestHandler): Disposer;
  /** Delivers to all windows, to one or to all but one. */
  send(channel: string, payload: unknown, options?: SendOptions): void;
  onPort(handler: TransportPortHandler): Disposer;
}

export interface WindowTransport extends TransportEnd {
  readonly origin: { process: 'renderer'; windowId: string };
  request(channel: string, payload: unknown): Promise<unknown>;
  handle(channel: string, handler: RequestHandler): never;
  send(channel: string, payload: unknown): void;
  openPort(channel: string, payload: unknown, port: PagePort): void;
}

/** The link between the kernels of two processes. */
export type KernelTransport = MainTransport | WindowTransport;

export function isMainTransport(transport: KernelTransport | undefined): transport is MainTransport {
  return transport?.origin.process === 'main';
}

export function isWindowTransport(transport: KernelTransport | undefined): transport is WindowTransport {
  return transport?.origin.process === 'renderer';
}
