import type { HostMessage, PageMessage } from '../protocol';
import type { BindingRelay } from './relay';

/** The message port to the page. */
export interface HostMessagePort {
  postMessage(message: unknown): void;
  on(type: 'message', listener: (event: { data: unknown }) => void): void;
  on(type: 'close', listener: () => void): void;
  off(type: 'message', listener: (event: { data: unknown }) => void): void;
  off(type: 'close', listener: () => void): void;
  start(): void;
  close(): void;
}

export interface HostRequestHandler {
  /** The page gets the answer, or the message of the error. */
  request(method: string, params: unknown): unknown;
  notify(method: string, params: unknown): void;
}

export interface HostServer {
  emit(event: string, payload?: unknown): void;
  /** Closes the port and the relay. */
  close(): void;
}

/** Serves a notebook page: its frames go to the relay and back, its requests to the handler. */
export function createHostServer(
  port: HostMessagePort,
  relay: Pick<BindingRelay, 'send' | 'onFrame' | 'close'>,
  handler: HostRequestHandler,
): HostServer {
  const post = (message: HostMessage) => port.postMessage(message);

  const respond = async (id: number, method: string, params: unknown) => {
    try {
      post({ type: 'response', id, result: await handler.request(method, params) });
    } catch (error) {
      post({ type: 'response', id, error: error instanceof Error ? error.message : String(error) });
    }
  };
  const receive = ({ data }: { data: unknown }) => {
    const message = data as PageMessage | null;
    if (message?.type === 'frame' && message.frame instanceof Uint8Array) void forward(message.frame);
    else if (message?.type === 'request') void respond(message.id, message.method, message.params);
    else if (message?.type === 'notification') handler.notify(message.method, message.params);
  };
  /** A frame that finds the relay closed is lost; the page brings it again when it is back. */
  const forward = async (frame: Uint8Array) => {
    try {
      await relay.send(frame);
    } catch {}
  };

  const stopFrames = relay.onFrame((frame) => post({ type: 'frame', frame }));
  let isOpen = true;
  const close = () => {
    if (!isOpen) return;
    isOpen = false;
    stopFrames();
    port.off('message', receive);
    port.off('close', close);
    relay.close();
    port.close();
  };
  port.on('message', receive);
  port.on('close', close);
  port.start();

  return {
    emit: (name, payload) => {
      if (isOpen) post({ type: 'event', name, payload });
    },
    close,
  };
}
