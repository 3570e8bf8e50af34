/*
 * Drives a real browser on a test display with real keys and clicks, and checks what the shell
 * reports and what the window manager shows. The pages are served by the tests themselves, and
 * each request is recorded, so requests tell what reached a page. Keys and clicks can get lost
 * while a window is still coming up, so helpers repeat them until an effect is seen. The first
 * group shares one browser that a resting window keeps alive; the second starts a browser for each
 * test, since most of its tests end it. All of them share one display.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, readlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { DesktopShell, ShellWindow } from './DesktopShell';
import { launchBrowser } from './launchBrowser';
import { startDesktopShell } from './startDesktopShell';
import { hasDisplayPrograms, startDisplay, type TestDisplay } from './testing/startDisplay';
import { removeFolder } from './testing/removeFolder';

// What only a display with a window manager can show: real keys, the close button, minimised windows.

const PLAIN_PAGE = 'http://app.localhost/';
/** With a field in the frame of a frame. Each frame takes a process of its own. */
const FRAMED_PAGE = 'http://app.localhost/framed';

describe.skipIf(!hasDisplayPrograms)('with a display', () => {
  let display: TestDisplay;
  let dataFolder: string;
  let shell: DesktopShell;
  let requests: string[] = [];
  /** What happens while a page loads. */
  let whenAsked = (): unknown => undefined;

  // DISPLAY has to be set before a browser starts, as the browser takes it from the environment.
  beforeAll(async () => {
    display = await startDisplay();
    vi.stubEnv('DISPLAY', display.name);
  });
  afterAll(() => display.stop());

  // An old focus request would let clickField return before its click has landed, and an old
  // whenAsked would act on the next test's pages.
  beforeEach(() => {
    requests = [];
    whenAsked = () => {};
  });

  async function start() {
    dataFolder = mkdtempSync(join(tmpdir(), 'desktop-shell-display-'));
    shell = startDesktopShell(await launchBrowser({ host: 'app.localhost', dataFolder }), {
      application: { id: 'test-program', name: 'Test program', version: '1.0.0', command: ['test-program'] },
      onError: (message, error) => console.error(message, error),
      readStore: () => ({}),
    });
    const fill = 'style="position: fixed; inset: 0; width: 100%; height: 100%; border: 0"';
    const serve = (host: string, body: string) => {
      const answer = async ({ url }: Request) => {
        // Recorded before the wait, so a request is known even while its answer is held back.
        requests.push(url);
        await whenAsked();
        const shown = url === PLAIN_PAGE ? '' : body;
        return new Response(`<!doctype html>${shown}`, { headers: { 'content-type': 'text/html' } });
      };
      shell.serve(host, answer, { isOpen: () => host !== 'app.localhost' });
    };
    serve('app.localhost', `<iframe ${fill} src="http://outer.localhost/"></iframe>`);
    serve('outer.localhost', `<iframe ${fill} src="http://inner.localhost/"></iframe>`);
    // The field reports through requests: getting the focus asks for "/focus", and each input asks
    // for "?" and the whole text so far.
    serve(
      'inner.localhost',
      `<textarea ${fill} onfocus="fetch('/focus')" oninput="fetch('?' + this.value)"></textarea>`,
    );
  }
  // The browser keeps its files in the data folder, so it has to end before the folder is removed.
  async function stop() {
    await shell.close();
    await removeFolder(dataFolder);
  }

  async function openWindow(title: string, url = PLAIN_PAGE) {
    const size = { width: 800, height: 600, minimumWidth: 600, minimumHeight: 500 };
    const window = await shell.openWindow({ title, ...size });
    await window.load(url);
    return window;
  }

  /** Sets a window's chords and waits until real keys reach it. Answers the chords that come from then on. */
  async function listen(window: ShellWindow, ...chords: string[]) {
    const pressed: string[] = [];
    let isReached = false;
    // Ctrl+KeyB is the probe that shows whether keys arrive. It is kept out of the answer, so
    // presses that arrive late do not disturb a test that compares the chords exactly.
    window.on('chord', (chord) => {
      if (chord === 'Ctrl+KeyB') isReached = true;
      else pressed.push(chord);
    });
    window.setChords([...chords, 'Ctrl+KeyB']);
    // Each failed look presses the key again, since a press before the window has the keyboard
    // goes elsewhere.
    await vi.waitFor(() => {
      display.press('ctrl+b');
      expect(isReached).toBe(true);
    });
    return pressed;
  }

  /** Clicks into the field in the frame of a frame. A click that comes before that is drawn hits what lies behind it. */
  const clickField = () =>
    vi.waitFor(() => {
      // The "%1" is the window that getactivewindow found, and 400, 300 is the middle of a window
      // of 800 by 600, which the nested frames and their field fill.
      display.run('getactivewindow', 'mousemove', '--window', '%1', '400', '300', 'click', '1');
      expect(requests).toContain('http://inner.localhost/focus');
    });

  describe('one browser', () => {
    /** The browser ends with its last window. */
    let resting: ShellWindow;

    beforeAll(async () => {
      await start();
      resting = await openWindow('Resting');
    });
    afterEach(async () => {
      // Closing the resting window too would end the browser for the tests that follow.
      for (const window of shell.windows) if (window !== resting) await window.close();
    });
    afterAll(stop);

    test('keys reach the window in front, also from a frame of a frame, and the browser does not act on them', async () => {
      const first = await openWindow('First');
      const inFirst = await listen(first, 'Ctrl+KeyW');
      const second = await openWindow('Second', FRAMED_PAGE);
      const chords = ['Ctrl+KeyW', 'Ctrl+KeyT', 'Ctrl+KeyN', 'Ctrl+KeyR', 'F5'];
      const inSecond = await listen(second, ...chords);
      expect(first.isFocused).toBe(false);
      await clickField();
      // Forgets the loading of the page and the focus request, so that whatever is recorded from
      // here on was caused by the keys below.
      requests = [];
      display.press('F11', 'ctrl+w', 'ctrl+t', 'ctrl+n', 'ctrl+r', 'F5');
      // F11 was pressed but is not among the window's chords, so it must be missing from this
      // exact list.
      await vi.waitFor(() => expect(inSecond).toEqual(chords));
      // A reload by Ctrl+R or F5 would have asked for the page again.
      expect(requests).toEqual([]);
      await first.show();
      // This press may be repeated, so the chord is looked for and not counted.
      await vi.waitFor(() => {
        display.press('ctrl+w');
        expect(inFirst).toContain('Ctrl+KeyW');
      });
      // F11 has not made the window fill the screen.
      expect(await second.getState()).toBe('normal');
      // Ctrl+W has closed no window, and Ctrl+T and Ctrl+N have opened none.
      expect(shell.windows).toEqual([resting, first, second]);
    });

    test('a chord is where the layout in use has its letter or sign, and in its place where there is none', async () => {
      const chords = ['Ctrl+KeyA', 'Ctrl+KeyQ', 'Ctrl+Minus', 'Ctrl+Slash'];
      const pressed = await listen(await openWindow('Layouts'), ...chords);
      const setLayout = (name: string) => execFileSync('setxkbmap', ['-display', display.name, name]);
      // The display is shared, so another layout would stay for the tests that follow.
      onTestFinished(() => void setLayout('us'));
      // Place 38 gives Q under "fr" but A under "ru", which has no Latin letter there, so the
      // place decides. Each row expects another chord than the row before, so one left over from
      // the last layout cannot pass for the new one.
      for (const [layout, place, chord] of [
        ['fr', '24', 'Ctrl+KeyA'],
        ['fr', '38', 'Ctrl+KeyQ'],
        ['de', '61', 'Ctrl+Minus'],
        ['de', 'shift+16', 'Ctrl+Slash'],
        ['ru', '38', 'Ctrl+KeyA'],
      ] as const) {
        setLayout(layout);
        // The browser hears of another layout a moment later.
        await vi.waitFor(() => {
          display.press(`ctrl+${place}`);
          expect(pressed.at(-1)).toBe(chord);
        });
      }
    });

    test('a further window has its title before its page is there', async () => {
      await openWindow('First');
      let answer = () => {};
      const firstPage = 'http://app.localhost/late';
      // Keeps the page's answer back until answer is called, so the title below is read while the
      // page is certainly not there.
      const asked = new Promise<void>((resolve) => (answer = resolve));
      whenAsked = () => asked;
      const opening = shell.openWindow({ title: 'Second', width: 800, height: 600, firstPage });
      await vi.waitFor(() => expect(display.run('getactivewindow', 'getwindowname')).toBe('Second'));
      answer();
      await opening;
    });

    test('a further window leaves no files of its start behind', async () => {
      await openWindow('First');
      await openWindow('Second');
      // The paths are relative to this folder, so the pattern meets only those that begin with
      // "Deferred" right at its top.
      const files = readdirSync(join(dataFolder, 'chromium'), { recursive: true, encoding: 'utf8' });
      expect(files.filter((path) => /^Deferred.+\.pma$/.test(path))).toEqual([]);
    });

    test('a window that is larger than the screen has its title bar on it', async () => {
      const window = await shell.openWindow({ title: 'Large', width: 1600, height: 1200 });
      await window.load('http://app.localhost/');
      const { top, height } = await window.getBounds();
      // A search looks through all windows, and fails when one of them closes meanwhile.
      await vi.waitFor(() => expect(display.run('getactivewindow', 'getwindowname')).toContain('Large'));
      const id = display.run('getactivewindow');
      const frame = execFileSync('xprop', ['-id', id, '_NET_FRAME_EXTENTS'], { encoding: 'utf8' });
      // The property lists left, right, top and bottom: from "= 4, 4, 24, 4" the third part is 24,
      // the height of the title bar.
      const titleBar = Number(frame.split(', ')[2]);
      expect(titleBar).toBeGreaterThan(0);
      expect(top).toBeGreaterThanOrEqual(titleBar);
      // With a top above 0, a window that kept its height of 1200 could not end by 1000, so it
      // must have been made smaller.
      expect(top + height).toBeLessThanOrEqual(1000);
    });

    test('a further window hides neither the one before it nor its title bar', async () => {
      const windows = [await openWindow('First'), await openWindow('Second'), await openWindow('Third')];
      const places = await Promise.all(windows.map((window) => window.getBounds()));
      // The index counts from the second window, so places[index] is the one before it: "Second"
      // is compared with "First", then "Third" with "Second".
      for (const [index, { left, top }] of places.slice(1).entries()) {
        expect(left - places[index]!.left).toBeGreaterThan(20);
        expect(top - places[index]!.top).toBeGreaterThan(20);
      }
    });

    test('a window that was made too small grows back', async () => {
      const window = await openWindow('Small');
      // Once keys reach the window it is the active one, and the resizing below hits no other.
      await listen(window);
      display.run('getactivewindow', 'windowsize', '300', '200');
      // It grows to the minimum that openWindow sets, not back to its first size of 800 by 600.
      await vi.waitFor(async () => expect(await window.getBounds()).toMatchObject({ width: 600, height: 500 }));
    });

    test('a window whose page crashed has the keyboard back, unless the person has gone to another one', async () => {
      const [first, second] = [await openWindow('First'), await openWindow('Second')];
      const goTo = (title: string) => void display.run('search', '--name', `^${title}$`, 'windowactivate', '--sync');
      const crash = async () => {
        // Listens before the page is ended, else the event could pass unheard.
        const crashed = new Promise<void>((resolve) => first.on('crashed', resolve));
        first.endPage();
        await crashed;
      };
      goTo('First');
      await vi.waitFor(() => expect(first.isFocused).toBe(true));
      await crash();
      await first.recover();
      // Passes only when real keys reach the window again, which isFocused alone would not prove.
      await listen(first);

      await crash();
      // The person changes windows just while the recovering page loads. The hook replaces itself
      // first, so later requests do not change windows again.
      whenAsked = () => {
        whenAsked = () => {};
        goTo('Second');
      };
      await first.recover();
      const inSecond = await listen(second, 'Ctrl+KeyW');

      // This time the other window is in front from the start, and recovering must not take the
      // keyboard from it.
      await crash();
      await first.recover();
      await vi.waitFor(() => {
        display.press('ctrl+w');
        expect(inSecond).toContain('Ctrl+KeyW');
      });
    });
  });

  describe('a browser of its own', () => {
    beforeEach(start);
    afterEach(stop);

    test('the browser chooses no dictionary, which it would fetch from its maker once somebody types', async () => {
      await listen(await openWindow('Typing', FRAMED_PAGE));
      await clickField();
      display.press('w', 'r', 'o', 'l', 'd', 'space', 'a');
      // A busy display may take a key for one that is held, and repeat its letter.
      const typed = /\?w+r+o+l+d+(%20)+a+$/;
      // Each input sends the whole text, so one request that ends in "?world%20a" shows that a
      // finished word has reached the field.
      await vi.waitFor(() => expect(requests.filter((url) => typed.test(url))).not.toEqual([]));
      // Chromium writes its preferences with a delay, so the file is read after the browser has
      // ended.
      await shell.close();
      const preferences = readFileSync(join(dataFolder, 'chromium', 'Default', 'Preferences'), 'utf8');
      expect(JSON.parse(preferences)).toMatchObject({ spellcheck: { dictionaries: [] } });
    });

    test('the close button asks, and the last window to close ends the browser without an alarm', async () => {
      const events: string[] = [];
      shell.on('browser-lost', () => events.push('browser-lost'));
      shell.on('all-windows-closed', () => events.push('all-windows-closed'));
      const window = await openWindow('Closing');
      await listen(window);
      // One answer is used up for each attempt to close: three refusals, then consent. The length
      // that is left shows that the handler was asked.
      const answers = [false, false, false, true];
      window.setCloseHandler(() => answers.shift()!);
      for (const left of [3, 2, 1]) {
        display.press('alt+F4');
        await vi.waitFor(() => expect(answers).toHaveLength(left));
        // Only once the refusal has reached the page, it takes keys again.
        await listen(window);
        expect(window.isClosed).toBe(false);
      }
      display.press('alt+F4');
      // The exact list also proves that no "browser-lost" came before it.
      await vi.waitFor(() => expect(events).toEqual(['all-windows-closed']));
      expect(window.isClosed).toBe(true);
    });

    // With the second one it ends in order, as with its last window.
    test.each(['SIGKILL', 'SIGTERM'])(
      'a browser that %s ends is told of as lost, and no window as closed',
      async (signal) => {
        const events: string[] = [];
        // Looks at the window at the moment of the event, since its state may differ later.
        shell.on('browser-lost', () => events.push(`browser-lost, ${window.isClosed ? 'closed' : 'open'}`));
        shell.on('all-windows-closed', () => events.push('all-windows-closed'));
        const window = await openWindow('Lost');
        // The link's target is the computer's name, a hyphen and the process id. Only the last
        // hyphen is followed by nothing but digits, so "lab-7-1234" gives "lab-7" and "1234".
        const [, pid] = readlinkSync(join(dataFolder, 'chromium', 'SingletonLock')).split(/-(?=\d+$)/);
        process.kill(Number(pid), signal);
        await vi.waitFor(() => expect(events).toEqual(['browser-lost, open']));
        await expect(shell.openWindow({ title: 'Late', width: 800, height: 600 })).rejects.toThrow('has ended');
      },
    );

    // Stands last because the display is shared: after it has stopped, no other test could open a
    // window.
    test('a display that goes takes its windows along, and no browser is told of as lost', async () => {
      const events: string[] = [];
      shell.on('browser-lost', () => events.push('browser-lost'));
      shell.on('all-windows-closed', () => events.push('all-windows-closed'));
      await openWindow('Gone');
      display.stop();
      await vi.waitFor(() => expect(events).toEqual(['all-windows-closed']));
    });
  });
});
