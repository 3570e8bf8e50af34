import { readFileSync } from 'node:fs';
import { homedir, hostname } from 'node:os';
import { join } from 'node:path';

/** The kind of an entry that is for every computer. */
const ANY_COMPUTER = 0xffff;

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
      return file.toString('latin1', start, at);
    };
    while (at < file.length) {
      const isForAll = file.readUInt16BE(at) === ANY_COMPUTER;
      at += 2;
      const [computer, number, kind, cookie] = [readField(), readField(), readField(), readField()];
      // The file keeps what this computer was called before, too.
      const isHere = isForAll || computer === hostname();
      const isThis = number === '' || number === display;
      if (isHere && isThis && kind === 'MIT-MAGIC-COOKIE-1') return Buffer.from(cookie, 'latin1').toString('hex');
    }
  } catch {
    // Without that file the display asks for no key.
  }
  return '';
}
