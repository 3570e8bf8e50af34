/*
 * Keeps in plain fields what a real shell would do with windows, pages and the system, so that a
 * test can set answers beforehand and read afterwards what was asked. `FakeShell` owns one of each
 * helper class below, and these share no state with each other. `openWindow` ties the windows
 * together: its listeners let one focus end another and report when none is left. `serve` and
 * `fetch` meet in a map of hosts, without any network.
 */
import type {
  ColorScheme,
  ColorSchemeSource,
  DesktopShell,
  Guest,
  GuestRules,
  Guests,
  MessageBoxOptions,
  OpenDialogOptions,
  PromptOptions,
  RequestHandler,
  SaveDialogOptions,
  ServeOptions,
  ShellEvents,
  WindowOptions,
} from '../DesktopShell';
import { Emitter } from '../Emitter';
import { FakeWindow } from './FakeWindow';

/**
 * A desktop shell in memory. Dialogs take their answers from `dialogs.answers`, oldest first, and are cancelled when
 * there is none; what was handed to the system stands in `desktop.calls`, `clipboard.text`, `notifications.shown`.
 */
export class FakeShell extends Emitter<ShellEvents> implements DesktopShell {
  readonly headless = true;
  readonly ready = Promise.resolve();
  readonly testDoor = Promise.resolve(undefined);
  /**
   * Closed windows stay in this list. `windows` leaves them out, and the ids are counted from its
   * length.
   */
  readonly allWindows: FakeWindow[] = [];
  readonly guests = new FakeGuests();
  readonly dialogs = new FakeDialogs();
  readonly colorScheme = new FakeColorScheme();
  readonly permissions = new Map<string, readonly string[]>();
  isClosed = false;

  readonly clipboard = {
    text: '',
    async writeText(text: string) {
      // `this` is the clipboard object, so the method has to be called on it and not handed on
      // alone.
      this.text = text;
    },
  };

  readonly notifications = {
    shown: [] as { title: string; body: string; silent: boolean }[],
    badge: 0,
    isSupported: async () => true,
    async show(notification: { title: string; body: string; silent: boolean }) {
      this.shown.push(notification);
    },
    async setBadge(count: number) {
      this.badge = count;
    },
  };

  readonly desktop = {
    calls: [] as [action: string, what: string][],
    /** Set, each hand-off fails with it. */
    failure: undefined as Error | undefined,
    async take(action: string, what: string) {
      // As the method is async, the caller gets a rejected promise and no direct throw. A failed
      // hand-off is not recorded.
      if (this.failure) throw this.failure;
      this.calls.push([action, what]);
    },
    openLink(url: string) {
      return this.take('openLink', url);
    },
    showInFileManager(path: string) {
      return this.take('showInFileManager', path);
    },
    moveToTrash(path: string) {
      return this.take('moveToTrash', path);
    },
    registerSchemeHandler(scheme: string) {
      return this.take('registerSchemeHandler', scheme);
    },
  };

  readonly spelling = { suggest: async () => undefined, learn: async () => {} };

  readonly #hosts = new Map<string, { handler: RequestHandler; options: ServeOptions }>();

  get windows(): readonly FakeWindow[] {
    // A new array at each access, so a loop over it is not disturbed when windows close meanwhile.
    return this.allWindows.filter((window) => !window.isClosed);
  }

  get focusedWindow(): FakeWindow | undefined {
    return this.windows.find((window) => window.isFocused);
  }

  async openWindow(options: WindowOptions): Promise<FakeWindow> {
    // Ids begin at 1 and are not used twice: when window 1 has closed, the next is still 2.
    const window = new FakeWindow(this.allWindows.length + 1, options);
    this.allWindows.push(window);
    window.on('focus', () => {
      for (const other of this.windows) {
        // Only a window that had the focus reports 'blur'.
        if (other === window || !other.isFocused) continue;
        other.isFocused = false;
        other.emit('blur');
      }
    });
    window.on('closed', () => {
      // Relies on `isClosed` being set before 'closed' is emitted, as the window would otherwise
      // still count itself.
      if (this.windows.length === 0) this.emit('all-windows-closed');
    });
    return window;
  }

  serve(host: string, handler: RequestHandler, options: ServeOptions = {}) {
    const entry = { handler, options };
    this.#hosts.set(host, entry);
    return () => {
      // A later `serve` for the same host replaces the entry. The comparison keeps the function
      // returned by the earlier one from removing its successor.
      if (this.#hosts.get(host) === entry) this.#hosts.delete(host);
    };
  }

  /** What a request gets: with the secret cookie as from the program's own pages, or without it. */
  async fetch(url: string, { isTrusted = true, ...init }: RequestInit & { isTrusted?: boolean } = {}) {
    const request = new Request(url, init);
    // `host` includes a port that is not the default, so 'app.localhost:81' is not found under
    // 'app.localhost'.
    const host = this.#hosts.get(new URL(url).host);
    if (!host) return new Response(null, { status: 404 });
    // Without `isOpen` a host counts as closed, and such a request gets 403 without reaching the
    // handler.
    if (!isTrusted && !host.options.isOpen?.(request)) return new Response(null, { status: 403 });
    return host.handler(request);
  }

  async grantPermissions(origin: string, permissions: readonly string[]) {
    this.permissions.set(origin, permissions);
  }

  async close() {
    this.isClosed = true;
    for (const window of this.windows) await window.close();
  }
}

class FakeGuests implements Guests {
  rules: GuestRules | undefined;
  readonly pages = new Map<number, Guest>();

  setRules(rules: GuestRules) {
    this.rules = rules;
  }

  find(id: number) {
    return this.pages.get(id);
  }

  isReceiving() {
    return false;
  }

  async countUnsaved() {
    return 0;
  }
}

class FakeDialogs {
  readonly answers = {
    open: [] as string[][],
    save: [] as (string | undefined)[],
    message: [] as number[],
  };
  readonly asked: ({ kind: 'open' | 'save' } & OpenDialogOptions)[] = [];
  readonly messages: MessageBoxOptions[] = [];

  async open(options: OpenDialogOptions) {
    this.asked.push({ kind: 'open', ...options });
    return this.answers.open.shift() ?? [];
  }

  async save(options: SaveDialogOptions) {
    this.asked.push({ kind: 'save', ...options });
    return this.answers.save.shift();
  }

  async prompt(options: PromptOptions) {
    // Goes through `message`, so a prompt is recorded in `messages` and uses up an answer from the
    // same queue. The text comes back as it was given.
    return { button: await this.message(options), text: options.text ?? '' };
  }

  async message(options: MessageBoxOptions) {
    this.messages.push(options);
    // `??` lets a queued 0 stand, which is the first button. With nothing queued and no
    // `cancelId`, two buttons give 1, the last.
    return this.answers.message.shift() ?? options.cancelId ?? options.buttons.length - 1;
  }
}

class FakeColorScheme extends Emitter<{ changed: [] }> implements ColorScheme {
  source: ColorSchemeSource = 'system';
  isSystemDark = false;

  get isDark() {
    // The system's setting counts only while the source is 'system'. With 'light' this is false
    // even if the system is dark.
    return this.source === 'system' ? this.isSystemDark : this.source === 'dark';
  }

  setSource(source: ColorSchemeSource) {
    this.source = source;
    this.emit('changed');
  }

  setSystemDark(isDark: boolean) {
    this.isSystemDark = isDark;
    // Emitted at each call, even where `isDark` stays the same, as with the source 'dark'.
    this.emit('changed');
  }
}
