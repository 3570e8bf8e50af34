import { setTimeout as wait } from 'node:timers/promises';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { keepsSizes, usesWayland } from '../browser/flags';
import type { WindowBounds, WindowOptions, WindowState } from '../DesktopShell';
import { fitInto } from './fitInto';
import type { WindowFrames } from './WindowFrames';
import type { RememberedWindow, WindowMemory } from './WindowMemory';

/** How often a new window's size is looked at, and for how long. */
const [SIZE_CHECK_MS, SIZE_CHECKS] = [25, 40];

const LARGEST_SHADOW = 100;

/** A window manager draws it above the bounds that Chromium knows. Most are about as high. */
const TITLE_BAR_HEIGHT = 24;

/** What panels may take of a screen. On an X display that is no longer part of it; on Wayland no program learns of them. */
const panelHeight = () => (usesWayland() ? 76 : 0);

/** How far a window stands from the one that it would hide: its title bar can be seen and taken. */
const STEP = 32;

/** Where a window stands, how large it is and in which state; remembers it under the window's name. */
export class WindowPlace {
  constructor(
    private readonly session: DevToolsSession,
    private readonly frames: WindowFrames,
    private readonly options: WindowOptions,
    private readonly memory: WindowMemory,
    /** The windows that were there before. */
    private readonly others: () => readonly Pick<WindowPlace, 'getBounds'>[],
  ) {}

  /** Takes the first place. Chromium ignores a size given at the start of a further window. */
  async take() {
    const { rememberAs } = this.options;
    const remembered = rememberAs === undefined ? undefined : this.memory.recall(rememberAs);
    if (keepsSizes()) await this.#takeBounds(remembered);
    if (remembered && remembered.state !== 'normal') await this.setState(remembered.state);
  }

  async #takeBounds(remembered: RememberedWindow | undefined) {
    const { width, height, contentSize, rememberAs } = this.options;
    // A window that opened maximised would shrink before the eyes. A further one does so where the one before it is.
    const mayBeMaximized = rememberAs !== undefined && (remembered?.state ?? 'maximized') === 'maximized';
    if (mayBeMaximized && (await this.getState()) === 'maximized') return;
    const area = await this.#readArea();
    // It was placed by the size that the browser gives all windows. Where that is too high, the title bar is above the screen.
    const isAbove =
      usesWayland() && rememberAs === undefined && (await this.getBounds()).height > area.height + panelHeight();
    const centred = { left: area.left + (area.width - width) / 2, top: area.top + (area.height - height) / 2 };
    const place = remembered?.bounds ?? { ...(await this.#besideOthers(centred)), width, height };
    // Whoever made it so high had the room for it.
    const hasRoom = place.height <= area.height + (remembered ? panelHeight() : 0);
    await this.setBounds(fitInto(hasRoom ? { ...area, height: Math.max(area.height, place.height) } : area, place));
    if (isAbove) return this.setState('maximized');
    if (contentSize && !remembered) {
      const size = fitInto(area, { ...centred, width, height });
      await this.#setContentSize(size);
      // Fails only when the window is closed meanwhile.
      if (usesWayland()) this.#holdContentSize(size).catch(() => {});
    }
    if (hasRoom || !usesWayland() || rememberAs === undefined) return;
    // The system knows how much room there is. This is the size to return to.
    await this.remember();
    await this.setState('maximized');
  }

  /** The place, or the next one to the lower right where no other window begins. */
  async #besideOthers(place: { left: number; top: number }) {
    // One that is closing has no place any more.
    const places = await Promise.all(this.others().map((other) => other.getBounds().catch(() => undefined)));
    const isTaken = (left: number) => places.some((other) => other && Math.abs(other.left - left) < STEP / 2);
    let shift = 0;
    while (isTaken(place.left + shift)) shift += STEP;
    return { left: place.left + shift, top: place.top + shift };
  }

  /** Where a window has room on its screen, whatever panels there are. */
  async #readArea(): Promise<WindowBounds> {
    const { top, height, ...sides } = (await this.frames.evaluate(
      '({ left: screen.availLeft, top: screen.availTop, width: screen.availWidth, height: screen.availHeight })',
    )) as WindowBounds;
    return { ...sides, top: top + TITLE_BAR_HEIGHT, height: height - TITLE_BAR_HEIGHT - panelHeight() };
  }

  async #setContentSize({ width, height }: WindowBounds) {
    const { windowId } = await this.#read();
    await this.session.send('Browser.setContentsSize', { windowId, width, height });
  }

  /** On Wayland the browser gives a new window a size of its own once the system has answered, whatever it has by then. */
  async #holdContentSize(size: WindowBounds) {
    for (let check = 0, resets = 0; check < SIZE_CHECKS && resets < 3; check++) {
      await wait(SIZE_CHECK_MS);
      const { cssVisualViewport: view } = await this.session.send('Page.getLayoutMetrics');
      const { zoom = 1 } = view;
      if (Math.abs(view.clientWidth * zoom - size.width) + Math.abs(view.clientHeight * zoom - size.height) < 4)
        continue;
      resets++;
      await this.#setContentSize(size);
    }
  }

  async reveal() {
    if ((await this.getState()) === 'minimized') await this.setState('normal');
  }

  async getBounds(): Promise<WindowBounds> {
    const { left = 0, top = 0, width = 0, height = 0 } = (await this.#read()).bounds;
    return { left, top, width, height };
  }

  async getState(): Promise<WindowState> {
    return (await this.#read()).bounds.windowState ?? 'normal';
  }

  /** A size can only be given to a window in its normal state. */
  async setBounds(bounds: Partial<WindowBounds>) {
    const { windowId, bounds: current } = await this.#read();
    if (current.windowState !== 'normal') {
      await this.session.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    }
    await this.session.send('Browser.setWindowBounds', { windowId, bounds });
  }

  async setState(windowState: WindowState) {
    const { windowId, bounds } = await this.#read();
    if (bounds.windowState === windowState) return;
    // Chromium changes between two other states only by way of the normal one.
    if (windowState !== 'normal' && bounds.windowState !== 'normal') await this.setState('normal');
    await this.session.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  }

  /** Makes a window that was made too small as large as it must be, where its screen has room for that. */
  async keepMinimum() {
    const { minimumWidth = 0, minimumHeight = 0 } = this.options;
    const { width = 0, height = 0, windowState } = (await this.#read()).bounds;
    if (windowState !== 'normal' || !keepsSizes() || (width >= minimumWidth && height >= minimumHeight)) return;
    const area = await this.#readArea();
    const size = {
      width: Math.max(width, Math.min(minimumWidth, area.width)),
      height: Math.max(height, Math.min(minimumHeight, area.height)),
    };
    if (size.width > width || size.height > height) await this.setBounds(size);
  }

  /** Where the browser draws a window's shadow, it takes that off the size whenever the window is no longer maximised. */
  async giveBackShadow() {
    const { rememberAs } = this.options;
    const earlier = rememberAs === undefined || !usesWayland() ? undefined : this.memory.recall(rememberAs);
    if (earlier?.state !== 'maximized') return;
    const { width = 0, height = 0, windowState } = (await this.#read()).bounds;
    const [lost, lostBelow] = [earlier.bounds.width - width, earlier.bounds.height - height];
    if (windowState !== 'normal' || lost !== lostBelow || lost <= 0 || lost > LARGEST_SHADOW) return;
    await this.setBounds({ width: earlier.bounds.width, height: earlier.bounds.height });
  }

  async remember() {
    const { rememberAs } = this.options;
    if (rememberAs === undefined) return;
    // A window that is closing has no place any more.
    const current = await this.#read().catch(() => undefined);
    if (!current || current.bounds.windowState === 'minimized') return;
    const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = current.bounds;
    const earlier = this.memory.recall(rememberAs)?.bounds;
    const bounds = windowState === 'normal' ? { left, top, width, height } : (earlier ?? { left, top, width, height });
    await this.memory.remember(rememberAs, { bounds, state: windowState });
  }

  #read() {
    return this.session.send('Browser.getWindowForTarget');
  }
}
