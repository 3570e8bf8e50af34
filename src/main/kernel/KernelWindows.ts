import type { DesktopShell, ShellWindow } from '@vorn/desktop-shell';
import type { MainKernel, OpenWindowRequest, WindowHost } from '@vorn/kernel/main';
import type { AppWindows } from '../platform/AppWindows';
import type { CrashReporter } from '../platform/crash-reports/CrashReporter';
import type { Logger } from '../platform/logger';
import type { AppMenuController } from './appMenu';
import type { MainKernelTransport } from './MainKernelTransport';
import type { ShortcutRouter } from './ShortcutRouter';
import { followFocus } from './systemEvents';
import { windowArguments, type WindowDescription } from './windowArguments';

interface KernelWindowsOptions {
  shell: Pick<DesktopShell, 'focusedWindow' | 'dialogs' | 'headless'>;
  windows: AppWindows;
  transport: MainKernelTransport;
  shortcuts: ShortcutRouter;
  menus: AppMenuController;
  kernel: () => Pick<MainKernel, 'windowEvents' | 'systemEvents'>;
  /** Whether a window may close now. */
  mayClose: (windowId: string) => Promise<boolean>;
  crashReports: Pick<CrashReporter, 'follow'>;
  logger: Logger;
}

const ASK_AGAIN_MS = 30_000;

/** The windows as the kernel knows them: by ids of their own, `main` and then `w1`, `w2`, … */
export class KernelWindows implements WindowHost {
  readonly #options: KernelWindowsOptions;
  #secondaryWindows = 0;
  /** What the windows beside the main one were opened with, by their ids. */
  readonly requests = new Map<string, OpenWindowRequest>();
  /** The window that was asked to come to the front since another one came back. */
  #wanted: string | undefined;
  /** The windows whose page hangs, as the person knows already. */
  readonly #hanging = new Set<ShellWindow>();

  constructor(options: KernelWindowsOptions) {
    this.#options = options;
  }

  createMainWindow(page: string): Promise<ShellWindow> {
    const description = { id: 'main', role: 'main' } as const;
    return this.#options.windows.createMain(page, windowArguments(description), (window) =>
      this.#wireWindow(window, description),
    );
  }

  async open(request: OpenWindowRequest): Promise<string> {
    const { view, title, params, width, height } = request;
    const id = `w${++this.#secondaryWindows}`;
    const description = { id, role: 'secondary', view, params } as const;
    const options = { title, width, height, arguments: windowArguments(description) };
    await this.#options.windows.openSecondary(options, (window) => {
      this.requests.set(id, request);
      this.#wireWindow(window, description);
    });
    return id;
  }

  focus(windowId: string): void {
    this.#wanted = windowId;
    void this.#find(windowId)?.show();
  }

  focusMain(): void {
    this.#wanted = 'main';
    void this.#options.windows.reveal();
  }

  setHidden(windowId: string, hidden: boolean): void {
    if (hidden) void this.#find(windowId)?.setState('minimized');
    else void this.#bringBack(windowId);
  }

  /** The browser gives the keyboard to a window that it restores. Whoever writes in another one has it back at once. */
  async #bringBack(windowId: string): Promise<void> {
    const inUse = this.#options.shell.focusedWindow;
    this.#wanted = undefined;
    await this.#find(windowId)?.setState('normal');
    if (this.#wanted === undefined) await inUse?.show();
  }

  close(windowId: string): void {
    void this.#options.mayClose(windowId).then((mayClose) => (mayClose ? this.#find(windowId)?.close() : undefined));
  }

  #find(windowId: string): ShellWindow | undefined {
    return this.#options.transport.windowOf(windowId);
  }

  /** The person can neither use nor close a window whose page hangs. */
  async #offerToReload(window: ShellWindow): Promise<void> {
    const { dialogs, headless } = this.#options.shell;
    if (headless || this.#hanging.has(window)) return;
    this.#hanging.add(window);
    const isOver = new AbortController();
    const stops = (['answering', 'closed'] as const).map((event) => window.on(event, () => isOver.abort()));
    const answer = await dialogs.message(
      {
        type: 'warning',
        message: "The window doesn't answer",
        detail: 'Load it again, or wait until it has finished.',
        buttons: ['Load Again', 'Wait'],
        defaultId: 1,
        cancelId: 1,
        signal: isOver.signal,
      },
      window,
    );
    for (const stop of stops) stop();
    if (answer === 0) window.endPage();
    setTimeout(() => this.#hanging.delete(window), ASK_AGAIN_MS).unref();
  }

  #wireWindow(window: ShellWindow, { id, role, view }: WindowDescription): void {
    const { transport, shortcuts, menus, kernel, shell, mayClose, crashReports, logger } = this.#options;
    const { windowEvents } = kernel();
    transport.attachWindow(id, window);
    shortcuts.attachWindow(window);
    crashReports.follow(window);
    menus.open(id);
    windowEvents.opened(id, { role, ...(view && { view }) });
    followFocus(window, kernel(), shell);
    window.on('focus', () => windowEvents.focused(id));
    window.on('blur', () => windowEvents.blurred(id));
    // It may have had the focus before anybody listened.
    if (window.isFocused) windowEvents.focused(id);
    window.on('unloaded', () => windowEvents.unloaded(id));
    window.on('crashed', () => {
      logger.error(`The page of the window "${id}" crashed; it is loaded again.`);
      // The window may close before its page is back.
      window.recover().catch(() => {});
    });
    window.on('hung', () => {
      this.#offerToReload(window).catch((error: unknown) => logger.warn(`Nobody could be asked about "${id}"`, error));
    });
    window.setCloseHandler(() => mayClose(id));
    window.on('closed', () => {
      this.requests.delete(id);
      transport.detachWindow(id);
      menus.close(id);
      windowEvents.closed(id);
    });
  }
}
