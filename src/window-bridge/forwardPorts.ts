import type { PageBridge } from '@vorn/desktop-shell/page';
import { PORT_MESSAGE_FIELD } from '@vorn/kernel';

/** Hands the main process each port that the page posts to its own window for it. */
export function forwardPorts(shell: Pick<PageBridge, 'openPort'>): void {
  window.addEventListener('message', ({ source, origin, data, ports }: MessageEvent<unknown>) => {
    // Frames inside the page can post to it, too.
    if (source !== window || origin !== location.origin) return;
    const [port, ...others] = ports;
    const { channel, payload } = handOffOf(data) ?? {};
    if (port && others.length === 0 && typeof channel === 'string') {
      shell.openPort('kernel:port', { channel, payload }, port);
    }
  });
}

function handOffOf(data: unknown): { channel?: unknown; payload?: unknown } | undefined {
  if (typeof data !== 'object' || data === null) return undefined;
  return (data as Record<string, { channel?: unknown } | undefined>)[PORT_MESSAGE_FIELD] ?? undefined;
}
