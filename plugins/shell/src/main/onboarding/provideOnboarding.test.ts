/*
 * Tests how the outcome of the first run is taken over, recorded and kept, on real temporary
 * folders. pluginsFolder writes the record of the earlier program into vorn-ui, next to the
 * vorn.shell folder that start uses for storage. Passing the stored values of one start to the
 * next plays a restart.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { onboardingObject } from '../../contracts';
import { startMainSide } from '../../testing/startMainSide';
import { provideOnboarding } from './provideOnboarding';

const folders: string[] = [];
afterEach(() => {
  // The skip variable of one test would otherwise switch off the store in those after it.
  vi.unstubAllEnvs();
  // splice empties the list as it hands the folders over, so none is removed a second time after a
  // later test.
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true });
});

/** A folder for plugins, with what the earlier program left in it. */
function pluginsFolder(earlier?: string): string {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-onboarding-'));
  folders.push(folder);
  if (earlier !== undefined) {
    mkdirSync(join(folder, 'vorn-ui'));
    writeFileSync(join(folder, 'vorn-ui', 'onboarding.json'), earlier);
  }
  return folder;
}

async function start(folder: string, stored: Record<string, object> = {}) {
  const side = await startMainSide({
    stored,
    storageFolder: join(folder, 'vorn.shell'),
    register: (sdk) => provideOnboarding(sdk),
  });
  return { ...side, onboarding: side.guest.get(onboardingObject)! };
}

// An unknown outcome, broken JSON and a missing file count as nothing to take over, yet the import
// is marked as done for them too.
it.each([
  { earlier: '{"outcome":"completed"}', state: { outcome: 'completed', version: null } },
  { earlier: '{"outcome":"skipped","version":1}', state: { outcome: 'skipped', version: 1 } },
  { earlier: '{"outcome":"maybe"}', state: { outcome: null, version: null } },
  { earlier: 'no JSON', state: { outcome: null, version: null } },
  { earlier: undefined, state: { outcome: null, version: null } },
])('takes over $earlier of the earlier program once', async ({ earlier, state }) => {
  const { onboarding, stored } = await start(pluginsFolder(earlier));
  expect(onboarding.getState()).toEqual(state);
  expect(stored.onboarding).toMatchObject({ importedFromOrigin: true });
});

it('looks again at the next start when the earlier record could not be read', async () => {
  const folder = pluginsFolder();
  // A folder in place of the file makes the reading fail in another way than a missing file does.
  // The import is then not marked as done.
  mkdirSync(join(folder, 'vorn-ui', 'onboarding.json'), { recursive: true });
  const { lines, stored } = await start(folder);
  expect(lines.join()).toContain("Could not import origin's onboarding outcome; will try again next launch:");
  expect(stored.onboarding).toBeUndefined();
});

it('keeps how the first run ended', async () => {
  const folder = pluginsFolder('{"outcome":"skipped"}');
  const { onboarding, stored, tracked } = await start(folder);
  await onboarding.methods.complete();
  expect(tracked.map(({ event }) => event)).toEqual(['onboarding-completed']);
  // The second start finds the same earlier record saying skipped, but the stored completed stays
  // in force.
  const again = await start(folder, stored);
  expect(again.onboarding.getState()).toEqual({ outcome: 'completed', version: 2 });
});

it('can be left out for one run', async () => {
  // In this mode no store is opened: the outcome changes in memory and stored stays empty.
  vi.stubEnv('VORN_SKIP_ONBOARDING', '1');
  const { onboarding, stored } = await start(pluginsFolder());
  await onboarding.methods.complete();
  expect(onboarding.getState().outcome).toBe('completed');
  expect(stored).toEqual({});
});
