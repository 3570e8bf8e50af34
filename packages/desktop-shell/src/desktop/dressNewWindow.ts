import { Worker } from 'node:worker_threads';
import { usesWayland } from '../browser/flags';
import { scriptOf } from '../scripts/scriptOf';
import { displayAddress, type DisplayAddress } from './display/displayAddress';
import { type Display, openDisplay } from './display/openDisplay';

interface NewWindow {
  /** The browser names a window after the host, `app.localhost_/`, then after its page's address until that has a title. */
  host: string;
  title: string;
  /** The colour to show until then, as `0x0f0f0f`. */
  cover: number;
  /** So long after its page has a title the browser still drops keys: until the page is drawn. */
  deafMs: number;
}

/** The windows that are being dressed, each in the place that its number leads to. All threads see them. */
const dressed = new Int32Array(new SharedArrayBuffer(4 * 1021));

/**
 * Gives the window that the browser opens next its title before it shows, and covers it with one colour until its page
 * has a title itself: on a busy machine the browser draws the window before the page's process is there, and then it draws
 * it white. What is typed until then waits for the page: the browser would drop it. It knows only X displays: on Wayland
 * no program reaches another's windows. A thread does it, as this one is busy while the program starts.
 */
export function dressNewWindow(window: NewWindow): void {
  const address = usesWayland() ? undefined : displayAddress(process.env.DISPLAY ?? '');
  if (!address) return;
  const watcher = new Worker(scriptOf(watchNewWindow, openDisplay, address, window), {
    eval: true,
    workerData: dressed,
  });
  watcher.on('error', () => {});
  watcher.unref();
}

/** Runs in the thread, so it refers to nothing outside itself. */
function watchNewWindow(
  open: typeof openDisplay,
  address: DisplayAddress,
  { host, title, cover, deafMs }: NewWindow,
): void {
  /** The window is there long before. */
  const LIMIT_MS = 20_000;
  /** The numbers of what is asked and told, in the protocol. */
  const [CREATE, LISTEN, REMOVE, MAP, RAISE, LIST, FIND_NAME, WRITE, READ] = [1, 2, 4, 8, 12, 15, 16, 18, 20];
  const [TELL, TAKE_KEYS, LEAVE_KEYS, FIND_KEYBOARD, LIST_MODIFIERS] = [25, 33, 34, 43, 119];
  const [PRESSED, RELEASED, FOCUSED, CREATED, MAPPED, CHANGED] = [2, 3, 9, 16, 19, 28];
  const [CHILDREN, FOCUS, PROPERTIES] = [0x80000, 0x200000, 0x400000];
  /** A name is written twice: here for old window managers, which leaves alone what the browser calls the window. */
  const OLD_NAME = 39;
  /** With whatever other keys it is pressed. */
  const ANY_MODIFIER = 0x8000;

  const numbers = (...values: number[]) => Buffer.from(new Uint32Array(values).buffer);
  const pairs = (...values: number[]) => Buffer.from(new Uint16Array(values).buffer);

  const dressed = process.getBuiltinModule('node:worker_threads').workerData as Int32Array;
  const placeOf = (window: number) => window % dressed.length;
  let display: Display;
  let nameAtom = 0;
  let textAtom = 0;
  let found = 0;
  let isCovered = false;
  let keys: Buffer[] = [];
  let modifiers: number[] = [];
  let isPageThere = false;

  const listen = (window: number, events: number) => display.send(LISTEN, 0, [numbers(window, 0x800, events)]);
  const findName = (name: string, use: (atom: number) => void) =>
    display.send(FIND_NAME, 0, [pairs(name.length, 0), Buffer.from(name)], (answer) => use(answer.readUInt32LE(8)));

  /**
   * What is pressed in the window comes here. Other windows have the keyboard as always. Whoever has a key has all others
   * while it is down: with Alt the window manager would miss its Alt+F4 and Alt+Tab. Each key tells what it was pressed with.
   */
  const takeKeys = (window: number) => {
    display.send(TAKE_KEYS, 0, [numbers(window), pairs(ANY_MODIFIER), Buffer.from([0, 1, 1, 0, 0, 0])]);
    for (const key of modifiers) display.send(LEAVE_KEYS, key, [numbers(window), pairs(ANY_MODIFIER, 0)]);
  };
  const bringKeys = () => {
    for (const key of keys) display.send(TELL, 0, [numbers(found, 0), key]);
    keys = [];
  };
  const end = () => {
    isPageThere = true;
    display.send(FIND_KEYBOARD, 0, [], (answer) => {
      // The browser drops them while the person is in another window. They are there when the person comes back.
      if (keys.length > 0 && answer.readUInt32LE(8) !== found) return;
      bringKeys();
      display.send(LEAVE_KEYS, 0, [numbers(found), pairs(ANY_MODIFIER, 0)]);
      // Its answer comes when that is done, after the last keys.
      findName('UTF8_STRING', () => {
        bringKeys();
        findName('UTF8_STRING', () => {
          Atomics.compareExchange(dressed, placeOf(found), found, 0);
          display.close();
        });
      });
    });
  };

  /** A window that opened shortly before has such a name as well, and a thread of its own. */
  const isMine = (window: number) => {
    if (found === 0 && Atomics.compareExchange(dressed, placeOf(window), 0, window) === 0) {
      found = window;
      takeKeys(window);
    }
    return window === found;
  };
  const dress = (window: number) => {
    const text = Buffer.from(title);
    display.send(WRITE, 0, [numbers(window, nameAtom, textAtom, 8, text.length), text]);
    if (isCovered) return;
    isCovered = true;
    listen(window, PROPERTIES | FOCUS | CHILDREN);
    // Larger than any screen, without an edge, opaque, and nobody else's to manage. What is pressed there is for the
    // window below.
    const shape = [pairs(0, 0, 16_000, 16_000, 0, 1), numbers(0, 0x202, cover + 0xff000000, 1)];
    display.send(CREATE, 0, [numbers(display.ownId, window), ...shape]);
    display.send(MAP, 0, [numbers(display.ownId)]);
  };
  const readName = (window: number, property: number) =>
    display.send(READ, 0, [numbers(window, property, 0, 0, 64)], (answer) => {
      const name = answer.toString('utf8', 32, 32 + answer.readUInt32LE(16));
      if (name.startsWith(host)) {
        if (isMine(window)) dress(window);
      } else if (window === found && property === OLD_NAME) {
        display.send(REMOVE, 0, [numbers(display.ownId)]);
        setTimeout(end, deafMs);
      }
    });

  /** From now on, and what it is called by now. */
  const watchName = (window: number) => {
    listen(window, PROPERTIES | FOCUS);
    readName(window, OLD_NAME);
  };
  /** On a busy machine the window may be there before, in the frame that its window manager gave it. */
  const watchInside = (parent: number, depth: number) =>
    display.send(LIST, 0, [numbers(parent)], (answer) => {
      for (let at = 32; at < answer.length; at += 4) {
        watchName(answer.readUInt32LE(at));
        if (depth > 1) watchInside(answer.readUInt32LE(at), depth - 1);
      }
    });

  open(address, {
    opened(opened) {
      display = opened;
      setTimeout(end, LIMIT_MS).unref();
      findName('_NET_WM_NAME', (atom) => (nameAtom = atom));
      findName('UTF8_STRING', (atom) => (textAtom = atom));
      display.send(LIST_MODIFIERS, 0, [], (answer) => (modifiers = [...answer.subarray(32)].filter((key) => key > 0)));
      listen(display.root, CHILDREN);
      watchInside(display.root, 2);
    },
    event(event) {
      const [window, subject] = [event.readUInt32LE(4), event.readUInt32LE(8)];
      const kind = event.readUInt8(0) & 0x7f;
      // Each program has a few that nobody sees.
      if (kind === CREATED && window === display.root && event.readUInt16LE(16) > 10) watchName(subject);
      if (kind === PRESSED || kind === RELEASED) keys.push(event);
      if (kind === FOCUSED && isPageThere) end();
      // Where there is a graphics card, the browser draws in a further window inside its own.
      if (kind === MAPPED && window === found && subject !== display.ownId) {
        display.send(RAISE, 0, [numbers(display.ownId, 0x40, 0)]);
      }
      if (kind === CHANGED && (subject === OLD_NAME || subject === nameAtom)) readName(window, subject);
    },
  });
}
