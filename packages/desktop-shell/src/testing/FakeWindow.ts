/*
 * Stands in for a real window, so that code written against `ShellWindow` can run without a
 * browser. Calls from the program change plain fields that a test can read, and page traffic goes
 * through `page`: what the page sends becomes an event of the window, and `send` goes to the
 * listeners that the page registered. Payloads are cloned on the way, as between separate
 * processes. Loading, closing and focusing happen at once and are told through events.
 */
import type {
  Dispose,
  MenuItem,
  ShellPort,
  ShellWindow,
  ShellWindowEvents,
  WindowBounds,
  WindowOptions,
  WindowState,
} from '../DesktopShell';
import { Emitter } from '../Emitter';
import type { PageBridge, PagePort } from '../page/PageBridge';

type RequestHandler = (channel: string, payload: unknown) => unknown;
type MessageListener = (channel: string, payload: unknown) => void;

/** A window in memory. `page` is what its page would have; `emit` says what a person or the system did. */
export class FakeWindow extends Emitter<ShellWindowEvents> implements ShellWindow {
  url = '';
  isFocused = false;
  isClosed = false;
  state: WindowState = 'normal';
  bounds: WindowBounds;
  background: string | undefined;
  chords: readonly string[] = [];
  applicationMenu: readonly MenuItem[] = [];
  /** What `showMenu` was asked to show, the latest last. */
  readonly shownMenus: (readonly MenuItem[])[] = [];

  readonly page: PageBridge;
  readonly #pageListeners = new Set<MessageListener>();
  readonly #chordListeners = new Set<(chord: string) => void>();
  /**
   * Until `setRequestHandler` is called, a request from the page rejects with this error, since
   * `request` is async and turns the throw into a rejection.
   */
  #requestHandler: RequestHandler = (channel) => {
    throw new Error(`Nothing answers "${channel}".`);
  };
  #mayClose: () => boolean | Promise<boolean> = () => true;

  constructor(
    readonly id: number,
    readonly options: WindowOptions,
  ) {
    super();
    this.bounds = { left: 0, top: 0, width: options.width, height: options.height };
    this.background = options.background;
    this.page = {
      arguments: [...(options.arguments ?? [])],
      operatingSystem: 'linux',
      keepsFirstKeys: true,
      // Cloned in both directions: neither side can change the other's objects, and a value that
      // cannot be cloned, such as a function, rejects here.
      request: async (channel, payload) =>
        structuredClone(await this.#requestHandler(channel, structuredClone(payload))),
      send: (channel, payload) => this.emit('message', channel, structuredClone(payload)),
      onMessage: (listener) => {
        this.#pageListeners.add(listener);
        return () => this.#pageListeners.delete(listener);
      },
      onChord: (listener) => {
        this.#chordListeners.add(listener);
        return () => this.#chordListeners.delete(listener);
      },
      // The payload is cloned, but the port itself is passed on in a wrapper, so both sides talk
      // over the same one.
      openPort: (channel, payload, port) => this.emit('port', channel, structuredClone(payload), portOf(port)),
      pathOfFile: () => null,
    };
  }

  /** What the close button does; answers whether the window closed. */
  async attemptClose(): Promise<boolean> {
    // Only this way asks the close handler; a direct `close()` does not.
    if (!this.isClosed && (await this.#mayClose())) await this.close();
    return this.isClosed;
  }

  async load(url: string) {
    this.url = url;
    this.emit('navigated', url);
    this.emit('loaded', url);
  }

  async reload() {
    // Cleared before the events, so their listeners already see no chords. Listeners that the page
    // registered stay.
    this.chords = [];
    this.emit('unloaded');
    this.emit('loaded', this.url);
  }

  recover() {
    return this.reload();
  }

  endPage() {
    this.emit('unloaded');
    this.emit('crashed');
  }

  setRequestHandler(handler: RequestHandler) {
    this.#requestHandler = handler;
  }

  send(channel: string, payload?: unknown) {
    if (this.isClosed) return;
    // Goes through a copy, so a listener that adds or removes others does not change this round.
    // Each gets a clone of its own.
    for (const listener of Array.from(this.#pageListeners)) listener(channel, structuredClone(payload));
  }

  setChords(chords: readonly string[]) {
    this.chords = chords;
  }

  /** A chord is pressed in the page itself. */
  press(chord: string) {
    for (const listener of this.#chordListeners) listener(chord);
    // The window hears of a chord only when no listener is left in the page to take it.
    if (this.#chordListeners.size === 0) this.emit('chord', chord);
  }

  setCloseHandler(mayClose: () => boolean | Promise<boolean>) {
    this.#mayClose = mayClose;
  }

  async close() {
    if (this.isClosed) return;
    // The fields change before the event, so its listeners find the window closed, and a second
    // `close()` emits nothing.
    this.isClosed = true;
    this.isFocused = false;
    this.emit('closed');
  }

  async show() {
    if (this.state === 'minimized') this.state = 'normal';
    if (this.isFocused) return;
    this.isFocused = true;
    this.emit('focus');
  }

  async getBounds() {
    return this.bounds;
  }

  async setBounds(bounds: Partial<WindowBounds>) {
    // Fields that are not given keep their value: `{ width: 500 }` leaves left, top and height
    // alone.
    this.bounds = { ...this.bounds, ...bounds };
  }

  async getState() {
    return this.state;
  }

  async setState(state: WindowState) {
    this.state = state;
  }

  async setBackground(color: string) {
    this.background = color;
  }

  setApplicationMenu(items: readonly MenuItem[]) {
    this.applicationMenu = items;
  }

  async showMenu(items: readonly MenuItem[]) {
    this.shownMenus.push(items);
  }

  async replaceWord() {}

  async openDeveloperTools() {}
}

function portOf(port: PagePort): ShellPort {
  const closed = new Emitter<{ close: [] }>();
  // Keeps `close` to one event, however often the port reports it.
  let isClosed = false;
  const close = () => {
    if (isClosed) return;
    isClosed = true;
    closed.emit('close');
  };
  port.addEventListener('close', close);
  return {
    start: () => port.start(),
    postMessage: (message) => port.postMessage(message, []),
    close: () => port.close(),
    onMessage(listener): Dispose {
      // Kept in a constant because removing a listener needs the very function that was added.
      const receive = (event: Event) => listener((event as Event & { data: unknown }).data);
      port.addEventListener('message', receive);
      return () => port.removeEventListener('message', receive);
    },
    onClose: (listener) => closed.on('close', listener),
  };
}
