/*
 * Writes a cookie file byte by byte, points `XAUTHORITY` at it and checks which server and cookie
 * `displayAddress` finds for several display names.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { displayAddress } from './displayAddress';

test('a display is found with its cookie, among those of other displays and of earlier names of this computer', () => {
  const folder = mkdtempSync(join(tmpdir(), 'display-address-'));
  // The length takes two bytes with the high one fixed at 0, so a text must stay below 256
  // characters.
  const field = (text: string) => [0, text.length, ...Buffer.from(text, 'latin1')];
  const entry = (kind: number, computer: string, display: string, cookie: string) =>
    [kind >> 8, kind & 0xff].concat([computer, display, 'MIT-MAGIC-COOKIE-1', cookie].flatMap(field));
  // Order matters, as the first match wins: display 10 meets its own entry before the one for all,
  // while display 0 passes both named entries.
  const entries = [
    entry(256, 'earlier-name', '0', 'old'),
    entry(256, hostname(), '10', '\xff\x00\x0a'),
    entry(0xffff, '', '', 'all'),
  ];
  writeFileSync(join(folder, 'cookies'), Buffer.from(entries.flat()));
  vi.stubEnv('XAUTHORITY', join(folder, 'cookies'));
  const ofAll = Buffer.from('all').toString('hex');
  expect(displayAddress(':0')).toEqual({ server: { path: '/tmp/.X11-unix/X0' }, cookie: ofAll });
  // The port is 6000 + 10, and the cookie's bytes survive only if read as latin1.
  expect(displayAddress('localhost:10.0')).toEqual({ server: { host: 'localhost', port: 6010 }, cookie: 'ff000a' });
  vi.stubEnv('XAUTHORITY', join(folder, 'missing'));
  expect(displayAddress('unix:1')).toEqual({ server: { path: '/tmp/.X11-unix/X1' }, cookie: '' });
  expect(displayAddress('')).toBeUndefined();
  rmSync(folder, { recursive: true });
});
