import { StartProblem } from '../../StartProblem';
import { type DisplayAddress, displayAddress } from './displayAddress';
import { openDisplay } from './openDisplay';

/**
 * Whether a display says anything there: one that is going still takes connections for a moment, and ends them without a
 * word. A refusal is answer enough. Some displays begin anew when the last program leaves that they have not refused.
 */
const answers = (address: DisplayAddress) =>
  new Promise<boolean>((resolve) => {
    const socket = openDisplay(address, { opened() {}, event() {} }, 0);
    socket.on('data', () => resolve(true)).on('close', () => resolve(false));
  });

/** Whether the X display that `DISPLAY` names is there. */
export async function hasDisplay(): Promise<boolean> {
  const address = displayAddress(process.env.DISPLAY ?? '');
  if (!address) return false;
  const { server, cookie } = address;
  // Some displays have no file, only a name.
  return (await answers(address)) || ('path' in server && answers({ server: { path: `\0${server.path}` }, cookie }));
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
