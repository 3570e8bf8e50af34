import { connect, type NetConnectOpts } from 'node:net';
import { StartProblem } from '../../StartProblem';
import { displayAddress } from './displayAddress';

const isOpen = (address: NetConnectOpts) =>
  new Promise<boolean>((resolve) => {
    const socket = connect(address);
    socket.on('connect', () => resolve(true)).on('error', () => resolve(false));
    socket.on('connect', () => socket.destroy());
  });

/** Whether the X display that `DISPLAY` names is there. */
export async function hasDisplay(): Promise<boolean> {
  const server = displayAddress(process.env.DISPLAY ?? '')?.server;
  if (!server) return false;
  // Some displays have no file, only a name.
  return (await isOpen(server)) || ('path' in server && isOpen({ path: `\0${server.path}` }));
}

/** Fails when the X display of this computer that `DISPLAY` names is not there: the browser would only end. */
export async function requireDisplay(): Promise<void> {
  const name = process.env.DISPLAY ?? '';
  const server = displayAddress(name)?.server;
  // Another computer may take its time to answer. That is left to the browser.
  if ((server && 'host' in server) || (await hasDisplay())) return;
  const advice = 'Name one that is there in DISPLAY, or leave it empty to run without a visible window.';
  throw new StartProblem(`There is no display "${name}". ${advice}`);
}
