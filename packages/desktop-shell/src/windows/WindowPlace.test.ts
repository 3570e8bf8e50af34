/*
 * Runs `WindowPlace` against a browser made of one plain object and checks the size and state that
 * the window ends up with. `openOn` sets the desktop through the environment, fills a real
 * `WindowMemory` in a temporary folder and fakes the session and the screen. The tests then call
 * `take` or `keepMinimum` and compare what `shown` reads from that object.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { WindowFrames } from './WindowFrames';
import { WindowMemory, type RememberedWindow } from './WindowMemory';
import { WindowPlace } from './WindowPlace';

type Size = [width: number, height: number];
type Shown = [...Size, state: RememberedWindow['state']];

/**
 * Takes a `Size` as well as a `Shown`, whose state it ignores.
 */
const boundsOf = ([width, height]: readonly [number, number, ...unknown[]]) => ({ left: 0, top: 0, width, height });

/** A window as it opened, on a screen of a desktop: the main one, or a further one that nobody remembers. */
function openOn(desktop: string, screen: Size, opened: Shown, remembered?: Shown, isMain = true) {
  vi.stubEnv('XDG_CURRENT_DESKTOP', desktop);
  vi.stubEnv('WAYLAND_DISPLAY', desktop === 'X' ? '' : 'wayland-0');
  vi.stubEnv('XDG_SESSION_TYPE', desktop === 'X' ? 'x11' : 'wayland');
  const folder = mkdtempSync(join(tmpdir(), 'window-place-'));
  const memory = WindowMemory.of(folder);
  // The map has the entry as soon as this returns, so `take` can recall it without waiting. The
  // promise is kept for the cleanup.
  const written = remembered && memory.remember('main', { bounds: boundsOf(remembered), state: remembered[2] });
  onTestFinished(async () => {
    // A save still under way would otherwise lose its folder.
    await written;
    rmSync(folder, { recursive: true });
  });
  const shown = { ...boundsOf(opened), windowState: opened[2] };
  const session = {
    // Stands for each browser command alike: given bounds are merged into the window, and a mere
    // question, which has none, changes nothing. The copy keeps an answer as it was when later
    // commands change the window.
    async send(_method: string, { bounds } = { bounds: {} }) {
      Object.assign(shown, bounds);
      return { windowId: 1, bounds: { ...shown } };
    },
  } as unknown as DevToolsSession;
  const frames = { evaluate: async () => boundsOf(screen) } as unknown as WindowFrames;
  const size = { width: 1280, height: 860, minimumWidth: 720, minimumHeight: 520 };
  // Without `rememberAs` the window counts as a further one: nothing is recalled or saved for it.
  const options = { title: '', ...size, ...(isMain && { rememberAs: 'main' }) };
  const place = new WindowPlace(session, frames, options, memory, () => []);
  return { place, memory, shown: () => [shown.width, shown.height, shown.windowState] };
}

// On Wayland 24 for the title bar and 76 for panels go off the height: 768 leaves 668, too little
// for 860, so the window is cut to that and maximised. The fake keeps the size when the state
// changes, hence 668 beside `maximized`. On X only the 24 go off, which gives 744. A remembered
// height may use the 76 again: 1040 fits into 980 + 76, but 768 does not fit into 668 + 76.
test.each<[string, string, Size, Shown, Shown | undefined, Shown]>([
  ['its tile', 'sway', [1600, 900], [796, 873, 'normal'], undefined, [796, 873, 'normal']],
  [
    'its tile, whatever it had before',
    'sway',
    [1600, 900],
    [796, 873, 'normal'],
    [529, 500, 'normal'],
    [796, 873, 'normal'],
  ],
  ['its own size', 'KDE', [1920, 1080], [1280, 860, 'normal'], undefined, [1280, 860, 'normal']],
  [
    'all room, where it would reach beyond',
    'KDE',
    [1366, 768],
    [1280, 860, 'normal'],
    undefined,
    [1280, 668, 'maximized'],
  ],
  ['the size of last time', 'KDE', [1920, 1080], [900, 1040, 'normal'], [900, 1040, 'normal'], [900, 1040, 'normal']],
  [
    'the size of last time, whatever the browser gives it',
    'labwc:wlroots',
    [1920, 1080],
    [1280, 860, 'normal'],
    [900, 700, 'normal'],
    [900, 700, 'normal'],
  ],
  [
    'all room instead of too high a size',
    'KDE',
    [1366, 768],
    [1280, 768, 'normal'],
    [1280, 768, 'normal'],
    [1280, 668, 'maximized'],
  ],
  [
    'what the desktop gave it',
    'ubuntu:GNOME',
    [1366, 768],
    [1366, 736, 'maximized'],
    undefined,
    [1366, 736, 'maximized'],
  ],
  ['as much as there is', 'X', [1366, 768], [1280, 860, 'normal'], undefined, [1280, 744, 'normal']],
])('a window takes %s, on %s with a screen of %j', async (_name, desktop, screen, opened, remembered, expected) => {
  const { place, shown } = openOn(desktop, screen, opened, remembered);
  await place.take();
  expect(shown()).toEqual(expected);
});

test('a window that is maximised for want of room has a smaller size to return to', async () => {
  const { place, memory } = openOn('KDE', [1366, 768], [1280, 860, 'normal']);
  await place.take();
  // The window is maximised by now, so this saves the new state with the bounds that `take` had
  // stored just before maximising.
  await place.remember();
  expect(memory.recall('main')).toMatchObject({ bounds: { width: 1280, height: 668 }, state: 'maximized' });
});

test.each<[string, Size, Shown]>([
  ['all room where the desktop has put its title bar above the screen', [1366, 768], [1280, 668, 'maximized']],
  ['its own size where there is room', [1920, 1080], [1280, 860, 'normal']],
])('a further window takes %s', async (_name, screen, expected) => {
  // The height it opened with decides: 860 is more than 668 + 76 on the small screen, but less
  // than 980 + 76 on the large one.
  const { place, shown } = openOn('KDE', screen, [1280, 860, 'normal'], undefined, false);
  await place.take();
  expect(shown()).toEqual(expected);
});

test.each<[string, string, Size, Size]>([
  ['grows to its least size', 'X', [1366, 768], [720, 520]],
  ['stays on a screen that has room for less, as with large letters', 'X', [683, 384], [683, 360]],
  ['stays as it is where the desktop sizes all windows', 'sway', [1366, 768], [300, 200]],
])('a window that was made too small %s', async (_name, desktop, screen, size) => {
  // The least size is 720 × 520, capped by the room there is: a screen of 683 × 384 on X leaves
  // 683 × 360.
  const { place, shown } = openOn(desktop, screen, [300, 200, 'normal']);
  await place.keepMinimum();
  expect(shown()).toEqual([...size, 'normal']);
});
