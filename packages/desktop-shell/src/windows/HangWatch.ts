import { setTimeout as wait } from 'node:timers/promises';
import type { DevToolsSession } from '../browser/DevToolsPipe';

/** How long a page may be busy; also how often it is looked at. */
const HANG_LIMIT_MS = 5000;
/** Frames show much at once, and nobody is asked before their scripts end. */
const FRAME_LIMIT_MS = 10_000;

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
    private readonly limit = HANG_LIMIT_MS,
  ) {
    session.on('Page.javascriptDialogOpening', () => (this.#hasDialog = true));
    session.on('Page.javascriptDialogClosed', () => (this.#hasDialog = false));
  }

  start() {
    this.#timer ??= setInterval(() => void this.#check(), this.limit).unref();
  }

  stop() {
    clearInterval(this.#timer);
  }

  /** Whether the page answers soon. One that computes without end does not. */
  async answers(patience: number): Promise<boolean> {
    // The browser answers this itself. All of it may stand still, as while another program holds the screen: a window that
    // asks in the page's place would be a second start, and that kills a browser which is silent for 20 seconds.
    await this.session.trySend('Target.getTargetInfo');
    const answer = this.session.send('Runtime.evaluate', { expression: '0' }).then(
      () => true,
      () => false,
    );
    return Promise.race([answer, wait(patience, false, { ref: false })]);
  }

  async #check() {
    if (!this.session.isOpen) return this.stop();
    const isWell = (await this.answers(this.limit)) || this.#hasDialog;
    if (isWell && this.#missedAnswers > 1) this.listener.answering();
    this.#missedAnswers = isWell ? 0 : this.#missedAnswers + 1;
    // The first time the whole computer may just be busy, or have slept.
    if (this.#missedAnswers > 1) this.listener.hung();
  }
}

/**
 * Ends scripts of a frame that run on and on. Frames of one site share a process, also those that come later: none of them
 * would show anything any more.
 */
export function endEndlessScripts(frame: DevToolsSession): void {
  const end = () => void frame.trySend('Runtime.terminateExecution');
  new HangWatch(frame, { hung: end, answering() {} }, FRAME_LIMIT_MS).start();
}
