import { connect } from 'node:net';
import { StartProblem } from '../../StartProblem';
import { displayAddress } from './displayAddress';

const isOpen = (path: string) =>
  new Promise<boolean>((resolve) => {
    const socket = connect(path);
    socket.on('connect', () => resolve(true)).on('error', () => resolve(false));
    socket.on('connect', () => socket.destroy());
  });

/** Fails when the X display of this computer that `DISPLAY` names is not there: the browser would only end. */
export async function requireDisplay(): Promise<void> {
  const name = process.env.DISPLAY ?? '';
  const server = displayAddress(name)?.server;
  // Another computer may take its time to answer. That is left to the browser.
  if (server && 'host' in server) return;
  // Some displays have no file, only a name.
  if (server && ((await isOpen(server.path)) || (await isOpen(`\0${server.path}`)))) return;
  const advice = 'Name one that is there in DISPLAY, or leave it empty to run without a visible window.';
  throw new StartProblem(`There is no display "${name}". ${advice}`);
}
