/*
 * Decides where a dialog appears and gives its callers one kind of answer wherever that is. Files
 * are asked for with the system's dialog if it can be seen and its program is there, and otherwise
 * in a window's page. Questions go to the parent's page, or to a small window of their own when no
 * page can answer or when the caller may withdraw the question.
 */
import type {
  Dialogs,
  MessageBoxOptions,
  OpenDialogOptions,
  PromptOptions,
  SaveDialogOptions,
  ShellWindow,
} from '../DesktopShell';
import type { IconName, MessageBoxAnswer } from '../surfaces/views';
import type { BrowserWindow } from '../windows/BrowserWindow';
import { openInPage, saveInPage } from './PageFileChooser';
import { openWithSystem, saveWithSystem } from './systemFileDialog';

const ICONS: Record<NonNullable<MessageBoxOptions['type']>, IconName | undefined> = {
  none: undefined,
  info: 'info',
  question: 'question',
  warning: 'warning',
  error: 'error',
};

async function restore(window: BrowserWindow): Promise<void> {
  if ((await window.getState()) === 'minimized') await window.show();
}

interface DialogSurroundings {
  /** Whether the system's file dialog can be seen. */
  hasDisplay: boolean;
  /** The window that dialogs without one belong to. */
  defaultParent(): BrowserWindow | undefined;
  /** Opens a small window for a question that has no other place. */
  openWindow(): Promise<BrowserWindow>;
}

export class ShellDialogs implements Dialogs {
  constructor(private readonly surroundings: DialogSurroundings) {}

  async open(options: OpenDialogOptions, parent?: ShellWindow): Promise<string[]> {
    // Undefined means that no system dialog was shown and leads on to the page. An empty list is a
    // cancelled dialog and must not ask again.
    const chosen = this.surroundings.hasDisplay && !options.isUnexpected ? await openWithSystem(options) : undefined;
    return chosen ?? this.#inWindow(parent, ({ surfaces }) => openInPage(surfaces, options));
  }

  async save(options: SaveDialogOptions, parent?: ShellWindow): Promise<string | undefined> {
    const chosen = this.surroundings.hasDisplay && !options.isUnexpected ? await saveWithSystem(options) : undefined;
    return chosen ? chosen[0] : this.#inWindow(parent, ({ surfaces }) => saveInPage(surfaces, options));
  }

  async message(options: MessageBoxOptions, parent?: ShellWindow): Promise<number> {
    return (await this.prompt({ ...options, text: undefined }, parent)).button;
  }

  async prompt(options: PromptOptions, parent?: ShellWindow): Promise<MessageBoxAnswer> {
    // Without a cancelId the last button stands for cancelling: with "Leave" and "Stay" that is 1.
    const cancelId = options.cancelId ?? options.buttons.length - 1;
    const ask = ({ surfaces }: BrowserWindow) =>
      surfaces.showMessage({
        icon: ICONS[options.type ?? 'none'],
        message: options.message,
        detail: options.detail ?? '',
        buttons: options.buttons,
        defaultId: options.defaultId ?? 0,
        cancelId,
        isUnexpected: options.isUnexpected ?? false,
        text: options.text,
      });
    // A question with a signal gets its own window even if it has a parent, because aborting
    // closes the whole window.
    const answer = await (options.signal ? this.#inOwnWindow(ask, options.signal) : this.#inWindow(parent, ask));
    return answer ?? { button: cancelId, text: '' };
  }

  /** A page that hangs can show nothing, and is just what a question may be about. */
  async #inWindow<Result>(parent: ShellWindow | undefined, ask: (window: BrowserWindow) => Promise<Result>) {
    const window = (parent as BrowserWindow | undefined) ?? this.surroundings.defaultParent();
    // Without a window, or with one whose page hangs, the question moves to its own window below.
    if (window && (await window.answers())) {
      // Fails only when the window closes, and the question with it. Whoever asks waits for an answer all the same.
      await restore(window).catch(() => {});
      return ask(window);
    }
    return this.#inOwnWindow(ask);
  }

  async #inOwnWindow<Result>(ask: (window: BrowserWindow) => Promise<Result>, signal?: AbortSignal) {
    const own = await this.surroundings.openWindow();
    signal?.addEventListener('abort', () => void own.close());
    try {
      // A signal that was aborted while the window opened fires no event for the listener above,
      // so its state is looked at as well.
      if (signal?.aborted) void own.close();
      return await ask(own);
    } finally {
      // Runs after an answer, an abort or a failure alike, so the small window never outlasts its
      // question.
      await own.close();
    }
  }
}
