import { readFileSync } from 'node:fs';

/** When the system asks next whether the server at this port is there still. Only Linux tells it. */
export function secondsUntilProbe(port: number): number {
  // Its own list: to whom an open connection leads, its queues, its timer (02: that question), and its end in ticks.
  const remote = `0100007F:${port.toString(16).toUpperCase().padStart(4, '0')}`;
  const [, ticks = ''] = new RegExp(`${remote} 01 \\S+ 02:(\\w+)`).exec(readFileSync('/proc/net/tcp', 'utf8')) ?? [];
  return parseInt(ticks, 16) / 100;
}
