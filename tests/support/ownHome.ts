import { mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';

/** What leads to somebody's settings, proxy and display, and to the repository of a hook that runs the tests. */
const PERSONAL = /^(GIT|XDG)_|_PROXY$|^XAUTHORITY$|DISPLAY$/i;

const OWN = {
  GIT_CONFIG_NOSYSTEM: '1',
  // Nobody listens there: no keychain, no notifications, no dialogs.
  DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nonexistent',
  // It has half hours and summer time, so what is right only in UTC fails.
  TZ: 'America/St_Johns',
};

/** Tests see no settings but their own: they begin with an empty home, and without git's configuration and a display. */
export default function moveToOwnHome() {
  const before = { ...process.env };
  const home = mkdtempSync(join(tmpdir(), 'vorn-home-'));
  // It takes minutes to build, so it is there for all runs.
  const llamaServer = 'vorn-zudovuz/llama-server';
  const cache = join(home, '.cache');
  mkdirSync(join(cache, 'vorn-zudovuz'), { recursive: true });
  symlinkSync(join(before.XDG_CACHE_HOME || join(homedir(), '.cache'), llamaServer), join(cache, llamaServer));

  for (const name of Object.keys(before)) if (PERSONAL.test(name)) delete process.env[name];
  Object.assign(process.env, { HOME: home, ...OWN });
  return () => {
    Object.assign(process.env, before);
    rmSync(home, { recursive: true, force: true, maxRetries: 5 });
  };
}
