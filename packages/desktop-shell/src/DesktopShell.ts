// What the main process may ask of a desktop shell. The shell knows nothing of the product: every address, text and
// rule comes from the caller. `startDesktopShell` gives the real one, `@vorn/desktop-shell/testing` a fake.

/** Undoes what the call that answered it did. Calling it again does nothing. */
export type Dispose = () => void;

export interface EventSource<Events extends Record<keyof Events, unknown[]>> {
  /** Listeners are called in the order in which they were added. */
  on<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void): Dispose;
}

export interface ShellEvents {
  /** The last window has closed. The browser process ends with it; `close` is still to be called. */
  'all-windows-closed': [];
  /** The person chose the menu role `quit`. */
  'quit-requested': [];
  /** The browser process ended before its windows were closed. No window is left, and none can be opened. */
  'browser-lost': [reason: string];
  /** What pages keep in `localStorage` could not be written to the disk. It is tried again until it works. */
  'storage-failed': [error: unknown];
}

export interface DesktopShell extends EventSource<ShellEvents> {
  /** True without a display: windows exist and work, but nobody sees them. */
  readonly headless: boolean;
  /** Settles when windows can be opened. Everything else may be called before; it waits by itself. */
  readonly ready: Promise<void>;
  /** Where Playwright's `connectOverCDP` finds the windows; undefined unless the shell was started with a test door. */
  readonly testDoor: Promise<string | undefined>;
  /** The open windows, oldest first. */
  readonly windows: readonly ShellWindow[];
  readonly focusedWindow: ShellWindow | undefined;

  /** Opens a window on an empty page. Add listeners and handlers to it, then call its `load`. */
  openWindow(options: WindowOptions): Promise<ShellWindow>;

  /** Answers the requests that pages send to one host, for example `app.localhost`. One handler a host. */
  serve(host: string, handler: RequestHandler, options?: ServeOptions): Dispose;

  /**
   * Grants an origin's pages exactly these web permissions (`clipboard-sanitized-write`) and refuses them all others.
   * An origin without a grant gets none.
   */
  grantPermissions(origin: string, permissions: readonly string[]): Promise<void>;

  readonly guests: Guests;
  readonly dialogs: Dialogs;
  readonly clipboard: Clipboard;
  readonly notifications: Notifications;
  readonly colorScheme: ColorScheme;
  readonly desktop: Desktop;
  readonly spelling: Spelling;

  /** Closes every window without asking and ends the browser process. Never fails. */
  close(): Promise<void>;
}

export type RequestHandler = (request: Request) => Response | Promise<Response>;

export interface ServeOptions {
  /**
   * Which requests any program on this computer may send. All others need the secret cookie, which only the pages of
   * the shell's own host have. Nothing is open unless this says so.
   */
  isOpen?: (request: Request) => boolean;
}

// --- windows ---------------------------------------------------------------------------------------------------------

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

export interface WindowBounds {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface WindowOptions {
  /** Stays in the title bar until the page names another one in `data-window-title`. */
  title: string;
  width: number;
  height: number;
  /** A window that the person makes smaller grows back to this. */
  minimumWidth?: number;
  minimumHeight?: number;
  /** Width and height mean the page, without title bar and borders. */
  contentSize?: boolean;
  /** Shown before the page paints, and behind it: a CSS colour `#rrggbb`. */
  background?: string;
  /**
   * Addresses, without what follows `?` or `#`, of pages that may not leave the frame that they are shown in. For pages
   * whose content nobody vouches for. Asked whenever a frame opens.
   */
  lockedPages?: () => readonly string[];
  /** Text that the page finds in `desktopShell.arguments`. */
  arguments?: readonly string[];
  /** Size, position and state are stored under this name and restored when a window of that name opens again. */
  rememberAs?: string;
  /**
   * The page that a further window opens on, so that it is there from the first moment. It gets its bridge when `load` asks
   * for it.
   */
  firstPage?: string;
}

export interface ChordOptions {
  repeatable?: readonly string[];
  menuRests?: boolean;
}

/** Where a menu belongs, in the window's page. */
export interface MenuPosition {
  x: number;
  y: number;
  /** Who opens the menu by key begins at its first item. */
  byKey?: boolean;
}

export interface ContextMenuRequest extends MenuPosition {
  /** The word of a text field under the pointer, where spelling matters; else empty. */
  word: string;
  /** The address of the link under the pointer, else empty. */
  linkUrl: string;
  selectionText: string;
  isEditable: boolean;
  /** Ctrl and a letter go to the program in the terminal; with Shift they edit. */
  isTerminal: boolean;
  canUndo: boolean;
  canRedo: boolean;
  canCut: boolean;
  canCopy: boolean;
  canPaste: boolean;
  canSelectAll: boolean;
}

export interface ShellWindowEvents {
  /** A page has loaded: after `load`, after a reload. */
  loaded: [url: string];
  /** The page has gone, and with it whoever listened there: it loads anew, crashed or closed. */
  unloaded: [];
  /** The page moved to another address, also within itself. */
  navigated: [url: string];
  focus: [];
  /** The focus left the window. Moving it into a frame of the page does not count. */
  blur: [];
  resized: [bounds: WindowBounds, state: WindowState];
  closed: [];
  /** The page's process ended. `recover` brings the page back. */
  crashed: [];
  /** The page has not answered for ten seconds; told again and again until it does. */
  hung: [];
  /** A page that was told of as hung answers again. */
  answering: [];
  message: [channel: string, payload: unknown];
  port: [channel: string, payload: unknown, port: ShellPort];
  /**
   * A chord of `setChords` was pressed, in the page or in any frame inside it. The page did not get the key, unless it
   * hears its own chords with `desktopShell.onChord`: then only those of the frames come here.
   */
  chord: [chord: string];
  /** The page tried to open a window or to leave for another origin. Nothing was opened. */
  link: [url: string];
  'context-menu': [request: ContextMenuRequest];
}

export interface ShellWindow extends EventSource<ShellWindowEvents> {
  readonly id: number;
  /** The address of the page that the window shows. */
  readonly url: string;
  readonly isFocused: boolean;
  readonly isClosed: boolean;

  /** Sends the window to an address; settles when the page has loaded. */
  load(url: string): Promise<void>;
  reload(): Promise<void>;
  /** Brings back a page that crashed, and the keyboard that was lost with it, unless the person uses another window now. */
  recover(): Promise<void>;
  /** Ends the page's process, also when the page hangs. `crashed` follows. */
  endPage(): void;

  /** Answers what the page asks with `desktopShell.request`. A failure reaches the page with its message. */
  setRequestHandler(handler: (channel: string, payload: unknown) => unknown): void;
  /** Reaches the page's listeners in order. Lost when no page of the window is connected. */
  send(channel: string, payload?: unknown): void;

  /**
   * Replaces the chords that are kept from the page and reported: `Ctrl+Alt+Shift+Meta+<key>`, with the modifiers that are
   * held, and the key's code on an American keyboard. Held keys repeat those that are `repeatable`. A page that loads
   * begins without any chords. With `menuRests` the keys of the application menu do nothing, for a page that wants to know
   * which keys the person presses.
   */
  setChords(chords: readonly string[], options?: ChordOptions): void;

  /**
   * Decides what happens when the person closes the window. Without a handler it closes. It is asked once at a time;
   * attempts made meanwhile are ignored.
   */
  setCloseHandler(mayClose: () => boolean | Promise<boolean>): void;
  /** Closes the window without asking, also when its page hangs. */
  close(): Promise<void>;

  /** Brings the window to the front, restores it when it is minimised, and gives it the focus. */
  show(): Promise<void>;
  getBounds(): Promise<WindowBounds>;
  setBounds(bounds: Partial<WindowBounds>): Promise<void>;
  getState(): Promise<WindowState>;
  setState(state: WindowState): Promise<void>;
  setBackground(color: string): Promise<void>;

  /** The menu behind the page's element with the attribute `data-application-menu`, and behind F10. */
  setApplicationMenu(items: readonly MenuItem[]): void;
  /** Settles when the menu has closed; the chosen item has run by then. */
  showMenu(items: readonly MenuItem[], position: MenuPosition): Promise<void>;

  /** Puts a text in the place of the word that the latest context menu was asked for. */
  replaceWord(text: string): Promise<void>;

  /** Opens the developer tools, at an element of the page when a position is given. */
  openDeveloperTools(position?: { x: number; y: number }): Promise<void>;
}

/** The main process's end of a message port. Messages wait until somebody listens. */
export interface ShellPort {
  start(): void;
  postMessage(message: unknown): void;
  close(): void;
  onMessage(listener: (message: unknown) => void): Dispose;
  /** Called once, whichever end closed. */
  onClose(listener: () => void): Dispose;
}

// --- guests ----------------------------------------------------------------------------------------------------------

/**
 * Pages of the web inside windows. A window's page shows one with `createGuestView` of `@vorn/desktop-shell/guest-view`.
 * All guests share cookies and storage, which outlive the program, with nobody else.
 */
export interface Guests {
  /** Without rules a guest loads what it likes. */
  setRules(rules: GuestRules): void;
  /** The guest that a window shows under this number. */
  find(id: number): Guest | undefined;
  /** Whether files that pages offer are on their way. */
  isReceiving(): boolean;
  /** How many guests, seen or not, would ask before somebody leaves them. Answers soon, also when some are busy. */
  countUnsaved(id?: number): Promise<number>;
}

export interface GuestRules {
  /** Which requests are asked about, besides those for documents: addresses in which `*` stands for any text. */
  asksAbout: readonly string[];
  /** A response answers in place of the network. */
  decide(request: GuestRequest): GuestVerdict | Promise<GuestVerdict>;
}

export type GuestVerdict = 'allow' | 'refuse' | Response;

export interface GuestRequest {
  url: string;
  /** For the page itself, not for something in it. A refusal leaves the old page standing. */
  isPage: boolean;
  /** The page that asks, or that the request was redirected by; undefined when the person or the program does. */
  askedBy: string | undefined;
}

export interface GuestState {
  url: string;
  title: string;
  isLoading: boolean;
  canGoBack: boolean;
  canGoForward: boolean;
  zoomFactor: number;
  /** Why the page could not be loaded, in a name such as `ConnectionRefused`. */
  failure: string | undefined;
}

export interface GuestEvents {
  changed: [state: GuestState];
  /** The guest shows another page, or another place of it. */
  navigated: [url: string];
  'context-menu': [request: ContextMenuRequest];
  closed: [];
}

export interface Guest extends EventSource<GuestEvents> {
  readonly id: number;
  readonly state: GuestState;
  /** Never fails: why a page could not be loaded stands in the state. */
  load(url: string): void;
  /** What the page shows has another address now: it goes on under that, with all that was entered in it. */
  rename(url: string): void;
  goBack(): void;
  goForward(): void;
  reload(options?: { ignoreCache?: boolean }): void;
  /** One change after another: each is told the factor that the last one has left. */
  changeZoom(next: (factor: number) => number): void;
  openDeveloperTools(): void;
  /**
   * The page's own icon, or the one at an address, as an address with the content in it; undefined when there is none of
   * at most `limit` bytes.
   */
  loadIcon(limit: number, address?: string): Promise<string | undefined>;
  /** For the menu that `context-menu` asked for. */
  showMenu(items: readonly MenuItem[], position: MenuPosition): Promise<void>;
  replaceWord(text: string): Promise<void>;
  /** Asks the person first, where the page would when somebody leaves it. */
  mayClose(): Promise<boolean>;
  /** Ends the page, without asking. */
  close(): Promise<void>;
}

// --- menus and dialogs -----------------------------------------------------------------------------------------------

export type MenuRole =
  | 'about'
  | 'services'
  | 'hide'
  | 'hideOthers'
  | 'unhide'
  | 'quit'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'pasteAndMatchStyle'
  | 'delete'
  | 'selectAll'
  | 'resetZoom'
  | 'zoomIn'
  | 'zoomOut'
  | 'togglefullscreen'
  | 'minimize'
  | 'zoom'
  | 'front'
  | 'close';

export type MenuItem =
  | { type: 'separator' }
  | { type: 'submenu'; label: string; items: readonly MenuItem[] }
  /** `accelerator` is only shown: keys are the business of `setChords`. */
  | { type: 'action'; label: string; enabled?: boolean; accelerator?: string; run: () => void }
  /**
   * What every desktop program has. Roles that this system does not know are left out. A role answers to its usual keys,
   * unless it comes with an accelerator: that is one to which the system answers itself, such as Alt+F4.
   */
  | { type: 'role'; role: MenuRole; enabled?: boolean; accelerator?: string };

export interface FileFilter {
  name: string;
  /** Without the point; `*` admits every file. */
  extensions: readonly string[];
}

export interface OpenDialogOptions {
  title?: string;
  /** Folders are chosen in place of files. */
  directory?: boolean;
  multiple?: boolean;
  defaultPath?: string;
  filters?: readonly FileFilter[];
  /** As when a file is saved. */
  isUnexpected?: boolean;
}

export interface SaveDialogOptions {
  title?: string;
  defaultPath?: string;
  filters?: readonly FileFilter[];
  /** As in a message box. The system's own dialog would take the keyboard, so it is not used then. */
  isUnexpected?: boolean;
}

export interface MessageBoxOptions {
  type?: 'none' | 'info' | 'warning' | 'error' | 'question';
  message: string;
  detail?: string;
  buttons: readonly string[];
  /** The button that has the focus first, and so answers Enter. */
  defaultId?: number;
  /** The button that Escape stands for; else the last one. */
  cancelId?: number;
  /** For what comes by itself: no key answers it before the person has gone to a button, by click, Tab or an arrow. */
  isUnexpected?: boolean;
  /** Takes the question back: it has a window of its own, which closes then, and the answer is that of Escape. */
  signal?: AbortSignal;
}

export interface PromptOptions extends MessageBoxOptions {
  /** What stands in the field for text at first; without it there is none. */
  text: string | undefined;
}

/** Each dialog belongs to the given window; without one, to the focused or the oldest window. */
export interface Dialogs {
  /** Absolute paths; none when the person cancels. */
  open(options: OpenDialogOptions, parent?: ShellWindow): Promise<string[]>;
  save(options: SaveDialogOptions, parent?: ShellWindow): Promise<string | undefined>;
  /** The index of the chosen button. */
  message(options: MessageBoxOptions, parent?: ShellWindow): Promise<number>;
  /** The same, and what then stands in the field for text. */
  prompt(options: PromptOptions, parent?: ShellWindow): Promise<{ button: number; text: string }>;
}

// --- the desktop around the windows ----------------------------------------------------------------------------------

export interface Clipboard {
  writeText(text: string): Promise<void>;
}

export interface Notifications {
  readonly isSupported: () => Promise<boolean>;
  /** Fails when the system did not take the notification. */
  show(notification: { title: string; body: string; silent: boolean }): Promise<void>;
  /** The number on the program's icon; 0 takes it away. Fails where icons have no numbers. */
  setBadge(count: number): Promise<void>;
}

export type ColorSchemeSource = 'system' | 'light' | 'dark';

export interface ColorScheme extends EventSource<{ changed: [] }> {
  readonly source: ColorSchemeSource;
  /** What the windows show now: the source, or the system's scheme when that is the source. */
  readonly isDark: boolean;
  /** The system's own scheme. While another source is set, what it was before. */
  readonly isSystemDark: boolean;
  setSource(source: ColorSchemeSource): void;
}

/** The person's dictionary. Where the system has none, every word is right. */
export interface Spelling {
  /** What the word may have been meant to be; undefined for a word that is right. */
  suggest(word: string): Promise<string[] | undefined>;
  learn(word: string): Promise<void>;
}

/** Hand-offs to the system. Each fails with a reason when the system refuses. */
export interface Desktop {
  openLink(url: string): Promise<void>;
  showInFileManager(path: string): Promise<void>;
  moveToTrash(path: string): Promise<void>;
  /** Makes this program the one that opens the scheme's links; they come as its last argument. */
  registerSchemeHandler(scheme: string): Promise<void>;
}
