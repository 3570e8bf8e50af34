import { setTimeout as wait } from 'node:timers/promises';
import type { DevToolsSession } from '../browser/DevToolsPipe';

/** How long a page may be busy; also how often it is looked at. */
const HANG_LIMIT_MS = 5000;

interface HangListener {
  /** Told again and again until the page answers. */
  hung(): void;
  answering(): void;
}

/** Finds out whether the page of a window still answers. */
export class HangWatch {
  #timer: NodeJS.Timeout | undefined;
  #missedAnswers = 0;
  /** The page stands still until the person has answered its alert. */
  #hasDialog = false;

  constructor(
    private readonly session: DevToolsSession,
    private readonly listener: HangListener,
  ) {
    session.on('Page.javascriptDialogOpening', () => (this.#hasDialog = true));
    session.on('Page.javascriptDialogClosed', () => (this.#hasDialog = false));
  }

  start() {
    this.#timer ??= setInterval(() => void this.#check(), HANG_LIMIT_MS).unref();
  }

  stop() {
    clearInterval(this.#timer);
  }

  /** Whether the page answers soon. One that computes without end does not. */
  async answers(patience: number): Promise<boolean> {
    const answer = this.session.send('Runtime.evaluate', { expression: '0' }).then(
      () => true,
      () => false,
    );
    return Promise.race([answer, wait(patience, false, { ref: false })]);
  }

  async #check() {
    const isWell = (await this.answers(HANG_LIMIT_MS)) || this.#hasDialog;
    if (isWell && this.#missedAnswers > 1) this.listener.answering();
    this.#missedAnswers = isWell ? 0 : this.#missedAnswers + 1;
    // The first time the whole computer may just be busy, or have slept.
    if (this.#missedAnswers > 1) this.listener.hung();
  }
}
