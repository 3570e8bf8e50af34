/*
 * Joins one browser page to the window interface that the shell works with. The constructor builds
 * the helpers around a single protocol session; reports from frame scripts come back through
 * `#onReport` and leave as events, menu commands or focus and size checks. `prepare` has to run
 * before the first `load`, because it adds the listener that starts the hang watch. Closing has
 * two halves: `close` asks the browser and waits, while `onClosed` settles the state and emits the
 * event that ends this wait.
 */
import { describeTarget, limitFrame, watchFrame } from '#page';
import { pressedKey, punctuationKeyCodes } from '@vorn/kernel/keys';
import { randomUUID } from 'node:crypto';
import type { BridgeConnection, BridgeServer } from '../bridge/BridgeServer';
import type { DevToolsPipe, DevToolsSession } from '../browser/DevToolsPipe';
import type {
  ChordOptions,
  MenuItem,
  MenuPosition,
  ShellPort,
  ShellWindow,
  ShellWindowEvents,
  WindowBounds,
  WindowOptions,
  WindowState,
} from '../DesktopShell';
import { Emitter } from '../Emitter';
import { windowInFront } from '../desktop/windowInFront';
import type { FrameReport } from '../scripts/reports';
import { scriptOf } from '../scripts/scriptOf';
import { GUEST_CHANNEL, type GuestOpening } from '../guests/messages';
import { Surfaces } from '../surfaces/Surfaces';
import { endEndlessScripts, HangWatch } from './HangWatch';
import { openDeveloperTools } from './openDeveloperTools';
import { WindowCommands } from './WindowCommands';
import { WindowFrames, type FramePlace } from './WindowFrames';
import { WindowPage } from './WindowPage';
import { WindowPlace } from './WindowPlace';
import type { PageStorage } from './PageStorage';
import type { WindowMemory } from './WindowMemory';

/** So long after the last change a size is one that the person wants to keep. */
const RESIZE_END_MS = 500;
/** Who asks whether a page answers waits no longer for that. */
const ANSWER_LIMIT_MS = 1500;

export interface WindowSurroundings {
  pipe: DevToolsPipe;
  bridge: BridgeServer;
  memory: WindowMemory;
  /**
   * A function rather than a list, so that each call can give the windows of that moment.
   */
  windows: () => readonly BrowserWindow[];
  storage: PageStorage;
  /** The origin whose pages a window may show, and its empty page that every window opens on. */
  origin: string;
  emptyPage: string;
  browserChords: readonly string[];
  shadowMode: 'open' | 'closed';
  about(window: BrowserWindow): void;
  quit(): void;
  zoom(step: -1 | 0 | 1): void;
  editGuest(id: number, command: string): void;
  openGuest(window: BrowserWindow, opening: GuestOpening, port: ShellPort): void;
  /** A page has this colour scheme, by the system's wish or by the shell's. */
  showsScheme(isDark: boolean): void;
}

export class BrowserWindow extends Emitter<ShellWindowEvents> implements ShellWindow {
  isFocused = false;
  isClosed = false;
  /** The shell has told the browser to close it. */
  isLeaving = false;

  readonly page: WindowPage;
  readonly frames: WindowFrames<FrameReport>;
  readonly surfaces: Surfaces;
  readonly #commands: WindowCommands;
  readonly #bridge: BridgeConnection;
  readonly #place: WindowPlace;
  readonly #hangWatch: HangWatch;
  /**
   * Until `setRequestHandler` is called, a request from the page ends in this error. The bridge
   * callback reads the field at each request, so a new handler counts from the next one on.
   */
  #requestHandler: (channel: string, payload: unknown) => unknown = (channel) => {
    throw new Error(`Nothing answers "${channel}".`);
  };
  #mayClose: () => boolean | Promise<boolean> = () => true;
  #isAskingToClose = false;
  #resizeEnd: NodeJS.Timeout | undefined;

  constructor(
    readonly id: number,
    readonly targetId: string,
    readonly session: DevToolsSession,
    private readonly options: WindowOptions,
    private readonly surroundings: WindowSurroundings,
  ) {
    super();
    // Opened first because `page` needs its token. `frames` does not exist yet, which is why
    // `filePaths` reads it only when it is called.
    this.#bridge = surroundings.bridge.open({
      request: (channel, payload) => this.#requestHandler(channel, payload),
      message: (channel, payload) => this.emit('message', channel, payload),
      port: (channel, payload, port) => {
        if (channel === GUEST_CHANNEL) surroundings.openGuest(this, payload as GuestOpening, port);
        else this.emit('port', channel, payload, port);
      },
      filePaths: () => this.frames.filePaths(),
      pageGone: () => this.emit('unloaded'),
    });
    // One token for the whole window: `watch` runs anew for each frame with a process of its own,
    // and all of them get this value, while `lockedPages` is asked again each time.
    const chordToken = randomUUID();
    this.frames = new WindowFrames(surroundings.pipe, session, targetId, {
      watch: () =>
        scriptOf(watchFrame, describeTarget, pressedKey, {
          browserChords: surroundings.browserChords,
          signs: { ...punctuationKeyCodes, '+': 'Equal' },
          title: options.title,
          emptyPage: surroundings.emptyPage,
          lockedPages: options.lockedPages?.() ?? [],
          chordToken,
        }),
      limit: scriptOf(limitFrame),
      async prepareSession(frame) {
        // The page's own session is left out: when it hangs, `#hangWatch` emits an event and
        // leaves the decision to others, whereas the scripts of a frame are ended without a
        // question.
        if (frame !== session) endEndlessScripts(frame);
      },
      bringsBack: true,
      onReport: (report, place) => this.#onReport(report, place),
    });
    this.surfaces = new Surfaces(this.frames, surroundings.shadowMode);
    this.#commands = new WindowCommands({
      session,
      frames: this.frames,
      surfaces: this.surfaces,
      actions: {
        about: () => surroundings.about(this),
        quit: () => surroundings.quit(),
        zoom: (step) => surroundings.zoom(step),
        toggleFullscreen: () => void this.#toggleState('fullscreen'),
        toggleMaximized: () => void this.#toggleState('maximized'),
        minimize: () => void this.setState('minimized'),
        close: () => void this.attemptClose(),
      },
      editGuest: (id, command) => surroundings.editGuest(id, command),
    });
    this.#place = new WindowPlace(session, this.frames, options, surroundings.memory, surroundings.windows);
    this.#hangWatch = new HangWatch(session, {
      // Stopping the watch clears its timer but not a check that is already waiting, so that check
      // may still end here after the window has closed.
      hung: () => !this.isClosed && this.emit('hung'),
      answering: () => this.emit('answering'),
    });
    this.page = new WindowPage(session, {
      targetId,
      origin: surroundings.origin,
      emptyPage: surroundings.emptyPage,
      storage: surroundings.storage,
      frames: this.frames,
      bridge: { token: this.#bridge.token, arguments: options.arguments ?? [] },
      window: this,
      askToClose: () => this.attemptClose(),
    });
  }

  /** Puts the scripts and the window itself in place, while the empty page is still shown. */
  async prepare(): Promise<void> {
    this.page.follow();
    // Comes with each load, yet `start` keeps a timer that already runs, so the checks never
    // double.
    this.on('loaded', () => this.#hangWatch.start());
    // The place is taken only once the frame scripts are in; storage and background need not wait
    // for them.
    await Promise.all([
      this.frames.prepare().then(() => this.#place.take()),
      this.surroundings.storage.follow(this.session),
      this.options.background && this.setBackground(this.options.background),
    ]);
  }

  get url(): string {
    return this.page.url;
  }

  load(url: string): Promise<void> {
    return this.page.load(url);
  }

  reload(): Promise<void> {
    return this.page.reload();
  }

  async recover(): Promise<void> {
    // Both are read before the reload, which may change them. If something else came to the front
    // meanwhile, the two answers of `windowInFront` differ and the window does not push itself
    // forward.
    const { isFocused } = this;
    const inFront = await windowInFront();
    await this.reload();
    if (isFocused && (await windowInFront()) === inFront) await this.show();
    // The page that crashed could not tell that the person left.
    else await this.#checkFocus();
  }

  /** Whether the page answers soon. One that computes without end does not. */
  answers(): Promise<boolean> {
    return this.#hangWatch.answers(ANSWER_LIMIT_MS);
  }

  /** When the person last did something here. A page that hangs has heard nothing. */
  async lastDeed(): Promise<number> {
    if (!(await this.answers())) return 0;
    // `evaluate` counts as a click of the person unless told otherwise, and a mere question must
    // not give the page such rights. If the page goes away meanwhile, the answer is 0, as for one
    // that hangs.
    const heard = this.frames.evaluate('frameHandle.lastDeed', { userGesture: false });
    return heard.then(Number, () => 0);
  }

  /**
   * Crashes the page's process but leaves the window open, so that `recover` can load the page
   * again.
   */
  endPage() {
    // It has no time left to answer this.
    void this.session.trySend('Page.crash');
  }

  setRequestHandler(handler: (channel: string, payload: unknown) => unknown) {
    this.#requestHandler = handler;
  }

  send(channel: string, payload?: unknown) {
    this.#bridge.send(channel, payload);
  }

  setChords(chords: readonly string[], options?: ChordOptions) {
    this.frames.setChords(chords, options);
  }

  /**
   * `WindowFrames` calls this and drops whatever fails in it, so an error in a case here shows up
   * nowhere.
   */
  async #onReport(report: FrameReport, place: FramePlace) {
    switch (report.kind) {
      case 'chord':
        return this.emit('chord', report.chord);
      case 'menu-chord':
        return this.#commands.runChord(place, report.chord);
      case 'application-menu':
        return this.#commands.openApplicationMenu(place, report.byKey);
      case 'link':
        return this.emit('link', report.url);
      case 'focus-moved':
        return this.#checkFocus();
      case 'resized':
        return this.#onResized();
      case 'color-scheme':
        return this.surroundings.showsScheme(report.isDark);
      case 'context-menu': {
        const { menu } = report;
        // Set before the wait below, so that an editing command chosen from the menu runs in the
        // session of this frame.
        this.#commands.place = place;
        // The frame may be gone by now, and the menu with it.
        const position = await this.frames.positionInWindow(place, menu.x, menu.y).catch(() => undefined);
        // The window position has to come last to replace the frame's own x and y: a click at 10,
        // 20 in a frame whose content starts at 100, 50 is emitted as 110, 70.
        if (position) this.emit('context-menu', { ...menu, ...position });
      }
    }
  }

  async #checkFocus() {
    // Asked of the page itself: it has the focus also while a frame inside it has.
    const hasFocus = await this.frames.evaluate('document.hasFocus()').catch(() => false);
    this.#setFocused(hasFocus === true);
  }

  #setFocused(isFocused: boolean) {
    // `show`, `recover` and the page's reports may all find the same focus; only a change is
    // emitted.
    if (isFocused === this.isFocused) return;
    this.isFocused = isFocused;
    this.emit(isFocused ? 'focus' : 'blur');
    // Not with the focus: a window that is just appearing still moves.
    if (!isFocused) void this.rememberPlace();
  }

  setCloseHandler(mayClose: () => boolean | Promise<boolean>) {
    this.#mayClose = mayClose;
  }

  /** What the close button does. */
  async attemptClose() {
    // Another click while `#mayClose` still waits for its answer is dropped, so the person is not
    // asked twice at once.
    if (this.#isAskingToClose || this.isClosed) return;
    this.#isAskingToClose = true;
    try {
      if (await this.#mayClose()) await this.close();
    } finally {
      // Also after a refusal or an error, else the close button would stay dead.
      this.#isAskingToClose = false;
    }
  }

  /**
   * Closes without asking `#mayClose`; that question belongs to `attemptClose`.
   */
  async close(): Promise<void> {
    if (this.isClosed) return;
    // Listens before the first wait: if the window goes while its place is being remembered, the
    // event would otherwise be missed and this promise would never end.
    const closed = new Promise<void>((resolve) => this.on('closed', resolve));
    await this.rememberPlace();
    this.isLeaving = true;
    // Asks the page nothing, and closes pages that hang as well.
    void this.surroundings.pipe.browser.trySend('Target.closeTarget', { targetId: this.targetId });
    await closed;
  }

  /** The window is gone, whoever closed it. */
  onClosed() {
    if (this.isClosed) return;
    this.isClosed = true;
    // Not through `#setFocused`, which would emit 'blur' and try to remember the place of a window
    // that is gone.
    this.isFocused = false;
    this.#hangWatch.stop();
    // A resize that still waits for its end would also try to remember the place.
    clearTimeout(this.#resizeEnd);
    this.#bridge.close();
    // Comes last, so that listeners find the state settled; it also ends the wait in `close`.
    this.emit('closed');
  }

  async show(): Promise<void> {
    await this.#place.reveal();
    await this.session.send('Page.bringToFront');
    await this.#checkFocus();
  }

  rememberPlace(): Promise<void> {
    return this.#place.remember();
  }

  getBounds(): Promise<WindowBounds> {
    return this.#place.getBounds();
  }

  setBounds(bounds: Partial<WindowBounds>): Promise<void> {
    return this.#place.setBounds(bounds);
  }

  getState(): Promise<WindowState> {
    return this.#place.getState();
  }

  setState(state: WindowState): Promise<void> {
    return this.#place.setState(state);
  }

  async #toggleState(state: WindowState) {
    // Leaving a state leads to 'normal', not to the one before: a maximized window that is toggled
    // to fullscreen and back is asked to be 'normal'.
    await this.setState((await this.getState()) === state ? 'normal' : state);
  }

  async #onResized() {
    clearTimeout(this.#resizeEnd);
    // Each change starts the wait anew: with changes at 0, 200 and 400 ms the place is remembered
    // once, at 900 ms. The timer does not keep the process alive.
    this.#resizeEnd = setTimeout(() => void this.rememberPlace(), RESIZE_END_MS).unref();
    await this.#place.giveBackShadow();
    await this.#place.keepMinimum();
    // Read only after both corrections above, so that listeners hear the size that the window ends
    // up with.
    this.emit('resized', await this.getBounds(), await this.getState());
  }

  async setBackground(color: string): Promise<void> {
    // Takes two hex digits for each channel: "#1e90ff" becomes 30, 144, 255. A channel without
    // digits is 0, and a fourth pair is ignored, as the colour is always opaque.
    const [r = 0, g = 0, b = 0] = (color.match(/[0-9a-f]{2}/gi) ?? []).map((part) => Number.parseInt(part, 16));
    await this.session.send('Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b, a: 1 } });
  }

  setApplicationMenu(items: readonly MenuItem[]) {
    this.#commands.setApplicationMenu(items);
  }

  showMenu(items: readonly MenuItem[], position: MenuPosition): Promise<void> {
    return this.#commands.showMenu(items, position);
  }

  async replaceWord(text: string): Promise<void> {
    // Has to be done before the insertion, which puts its text in place of what is selected.
    await this.frames.evaluate('frameHandle.selectWord()');
    await this.session.send('Input.insertText', { text });
  }

  /** A menu about something in a guest. */
  showGuestMenu(items: readonly MenuItem[], position: MenuPosition): Promise<void> {
    // No frame of this window asked for the menu. With the old place left here, a paste would go
    // to the frame of the menu before.
    this.#commands.place = undefined;
    return this.showMenu(items, position);
  }

  openDeveloperTools(position?: { x: number; y: number }): Promise<void> {
    return openDeveloperTools(this.surroundings.pipe, this, position);
  }
}
