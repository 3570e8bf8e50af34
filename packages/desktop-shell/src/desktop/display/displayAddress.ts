import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** Where an X display listens, and the cookie that it asks for. */
export interface DisplayAddress {
  server: { path: string } | { host: string; port: number };
  /** In hexadecimal digits; empty where there is none. */
  cookie: string;
}

/** Of a display as the environment names it, for example `:0` or `localhost:10.0`. */
export function displayAddress(display: string): DisplayAddress | undefined {
  const [, host = '', number] = /^(.*):(\d+)(?:\.\d+)?$/.exec(display) ?? [];
  if (number === undefined) return undefined;
  const isHere = host === '' || host === 'unix';
  const server = isHere ? { path: `/tmp/.X11-unix/X${number}` } : { host, port: 6000 + Number(number) };
  return { server, cookie: findCookie(number) };
}

function findCookie(display: string): string {
  try {
    const file = readFileSync(process.env.XAUTHORITY || join(homedir(), '.Xauthority'));
    let at = 0;
    const readField = () => {
      const start = at + 2;
      at = start + file.readUInt16BE(at);
      return file.subarray(start, at);
    };
    while (at < file.length) {
      // What kind of address follows.
      at += 2;
      const [, number, kind, cookie] = [readField(), readField(), readField(), readField()];
      const isFor = number.length === 0 || number.toString() === display;
      if (isFor && kind.toString() === 'MIT-MAGIC-COOKIE-1') return cookie.toString('hex');
    }
  } catch {
    // Many displays ask for none.
  }
  return '';
}
