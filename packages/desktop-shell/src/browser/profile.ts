import { existsSync, mkdirSync, readlinkSync, rmSync, writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

const PREFERENCES = {
  // The title bar is the window manager's.
  browser: { custom_chrome_frame: false },
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
};

const LOCK_FILES = ['SingletonLock', 'SingletonCookie', 'SingletonSocket'];

/** Makes the browser's folder ready; waits for an earlier browser that is still ending. */
export async function prepareProfile(profile: string, patience = 5000): Promise<void> {
  const preferences = join(profile, 'Default', 'Preferences');
  if (!existsSync(preferences)) {
    mkdirSync(dirname(preferences), { recursive: true, mode: 0o700 });
    writeFileSync(preferences, JSON.stringify(PREFERENCES));
  }
  const end = Date.now() + patience;
  while (isInUse(profile) && Date.now() < end) await wait(25);
  // Chromium keeps a lock that names another computer, for example a container's earlier name, for good.
  if (!isInUse(profile)) for (const name of LOCK_FILES) rmSync(join(profile, name), { force: true });
}

/** Chromium's lock is a link to `<computer>-<process id>`. */
function isInUse(profile: string): boolean {
  try {
    const owner = readlinkSync(join(profile, 'SingletonLock'));
    const end = owner.lastIndexOf('-');
    if (owner.slice(0, end) !== hostname()) return false;
    process.kill(Number(owner.slice(end + 1)), 0);
    return true;
  } catch {
    return false;
  }
}
