/*
 * Adapts a kernel port to the event style of the notebook client: data arrives wrapped as `{ data
 * }`, and `off` finds the disposer that the kernel port returned when the listener was added.
 */
import type { BufferedPort } from '@vorn/kernel';
import type { HostMessagePort } from '@vorn/notebook-client';

type Listener = (event: { data: unknown }) => void;

/** A port of the kernel as the binding wants it. */
export function toHostMessagePort(port: BufferedPort): HostMessagePort {
  const removals = { message: new Map<Listener, () => void>(), close: new Map<Listener, () => void>() };
  const add = (type: 'message' | 'close', listener: Listener) =>
    type === 'message'
      ? port.onMessage((data) => listener({ data }))
      : port.onClose(() => listener({ data: undefined }));
  return {
    postMessage: (message) => port.postMessage(message),
    on(type: 'message' | 'close', listener: Listener) {
      // Added twice, the first disposer would be overwritten and `off` could no longer remove that
      // registration.
      if (!removals[type].has(listener)) removals[type].set(listener, add(type, listener));
    },
    off(type: 'message' | 'close', listener: Listener) {
      removals[type].get(listener)?.();
      removals[type].delete(listener);
    },
    start() {},
    close: () => port.close(),
  };
}
