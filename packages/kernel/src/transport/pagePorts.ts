import type { MessageEndpoint } from './BufferedPort';
import type { PagePort } from './types';

/** The endpoint of a port between two parts of one page. */
export function wrapDomPort(port: PagePort): MessageEndpoint {
  return {
    start: () => port.start(),
    postMessage: (message) => port.postMessage(message),
    close: () => port.close(),
    onMessage: (listener) =>
      port.addEventListener('message', (event: Event) => listener((event as Event & { data: unknown }).data)),
    onClose: (listener) => port.addEventListener('close', () => listener()),
  };
}
