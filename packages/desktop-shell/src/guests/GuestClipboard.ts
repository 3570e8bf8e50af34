import { holdClipboard } from '#page';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { runEditCommand } from '../browser/runEditCommand';
import { scriptOf } from '../scripts/scriptOf';
import type { ClipboardContent } from './messages';

const NOTHING: ClipboardContent = { text: '', html: '' };

/**
 * The clipboard that all guests share. It holds something only on its way between a page and the person's own clipboard. A page
 * that no guest shows fills and reads it: the one in which the person types keeps the keyboard, and hears nothing of it.
 */
export class GuestClipboard {
  readonly #page: Promise<DevToolsSession>;
  /** What a page is to paste, as long as it is there. */
  #given = NOTHING;
  /** Settles when nobody uses the clipboard any more. */
  #used: Promise<unknown> = Promise.resolve();

  constructor(page: Promise<DevToolsSession>) {
    this.#page = page.then(prepare);
  }

  /** What a page has copied, if it has. */
  take(): Promise<ClipboardContent | undefined> {
    return this.#use(async () => {
      await runEditCommand(await this.#page, 'Paste');
      const { text, html } = (await this.#run('clipboardHandle.take()')) as ClipboardContent;
      const given = this.#given;
      this.#given = NOTHING;
      if (text ? text === given.text : html === given.html) return undefined;
      // The viewer of PDF files calls its bare words HTML, too.
      return { text, html: html === text ? '' : html };
    });
  }

  /**
   * `press` has a page paste, and settles when it has done so. Others wait for that until `silence` settles. Answers what the
   * page has copied itself just before.
   */
  async paste(
    content: ClipboardContent,
    press: () => Promise<void>,
    silence: Promise<void>,
  ): Promise<ClipboardContent | undefined> {
    let pasted: Promise<void> | undefined;
    await this.#use(async () => {
      this.#given = content;
      await this.#run(`clipboardHandle.put(${JSON.stringify(content)})`);
      pasted = press();
      // A page that stands still pastes later, if others have left the clipboard alone.
      await Promise.race([pasted, silence]);
    });
    await pasted;
    return this.take();
  }

  #use<Result>(action: () => Promise<Result>): Promise<Result> {
    const result = this.#used.then(action);
    this.#used = result.catch(() => {});
    return result;
  }

  async #run(expression: string): Promise<unknown> {
    const page = await this.#page;
    const { result } = await page.send('Runtime.evaluate', { expression, returnByValue: true, userGesture: true });
    return result.value;
  }
}

function prepare(page: DevToolsSession): DevToolsSession {
  page.on('Inspector.targetCrashed', () => void page.trySend('Page.reload'));
  void page.trySend('Page.enable');
  const source = scriptOf(holdClipboard);
  void page.trySend('Page.addScriptToEvaluateOnNewDocument', { source, runImmediately: true });
  return page;
}
