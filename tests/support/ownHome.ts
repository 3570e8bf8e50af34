import { mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';

/** What leads to somebody's settings, desktop and display, and to the repository of a hook that runs the tests. */
const PERSONAL = /^(GIT|XDG|DBUS)_|^XAUTHORITY$|DISPLAY$/;

/** Tests see no settings but their own: they begin with an empty home, without git's configuration and without a display. */
export default function moveToOwnHome() {
  const before = { ...process.env };
  const home = mkdtempSync(join(tmpdir(), 'vorn-home-'));
  // It takes minutes to build, so it is there for all runs.
  const llamaServer = 'vorn-zudovuz/llama-server';
  const cache = join(home, '.cache');
  mkdirSync(join(cache, 'vorn-zudovuz'), { recursive: true });
  symlinkSync(join(before.XDG_CACHE_HOME || join(homedir(), '.cache'), llamaServer), join(cache, llamaServer));

  for (const name of Object.keys(before)) if (PERSONAL.test(name)) delete process.env[name];
  Object.assign(process.env, { HOME: home, GIT_CONFIG_NOSYSTEM: '1' });
  return () => {
    Object.assign(process.env, before);
    rmSync(home, { recursive: true, force: true, maxRetries: 5 });
  };
}
