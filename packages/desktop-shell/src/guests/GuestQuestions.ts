import { setTimeout as delay } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { Dialogs, MessageBoxOptions } from '../DesktopShell';
import type { BrowserWindow } from '../windows/BrowserWindow';
import type { Turn } from './awaitTurn';
import type { GuestRequests } from './GuestRequests';

/** Whether the page would ask before somebody leaves it, as it does only when they have done something there. */
const WOULD_ASK = `(() => {
  const event = document.createEvent('BeforeUnloadEvent');
  event.initEvent('beforeunload', false, true);
  return navigator.userActivation.hasBeenActive && (!dispatchEvent(event) || event.returnValue !== '');
})()`;

/** So long a page may take to answer when the person wants to leave it, or presses a key that may do so. */
export const SILENCE_MS = 3000;
/** A page that has asked so often unheard may do so without end. */
const UNHEARD_LIMIT = 100;
/** A script that gives no answer for so long runs on and on, where another one has done so before. */
const RESTART_MS = 200;

/** Settles with the answer, or with false when the page says nothing for too long. */
const beforeSilence = (answer: Promise<unknown>) => Promise.race([answer, delay(SILENCE_MS, false, { ref: false })]);

/** What a page asks the person: in its own words, and before it is left or closed. It may also be too busy to ask. */
export class GuestQuestions {
  /** The page stands still for as long as it waits for an answer. */
  #openDialogs = 0;
  /** How often the page has asked for an answer, and whether the person wants to hear no more of it. */
  #messages = { count: 0, isSilenced: false };
  /** Whether the person has done something in the page, or left it. What then comes is another page to them. */
  #isUsed = false;
  /** What the person says to leaving the page, until they stay or it has gone. */
  #leaving: Promise<boolean> | undefined;
  /**
   * Settles when the page is there, or knows whether it is left. If it isn't, it would refuse also what the person wants next.
   */
  #told: Promise<unknown> = Promise.resolve();
  /** Settles with the latest answer: whether the page is still there, and goes on. */
  answered = Promise.resolve(true);
  #hasCrashed = false;
  #isShown = false;
  #awaitingShow: (() => void)[] = [];

  constructor(
    private readonly dialogs: Dialogs,
    /** Where the page is shown. */
    public window: BrowserWindow,
    private readonly turn: () => Promise<Turn>,
  ) {}

  /** Whether the page stands still for an answer. */
  get isAsking(): boolean {
    return this.#openDialogs > 0;
  }

  /** The person does something in the page. */
  noteUse() {
    this.#isUsed = true;
  }

  noteCrash() {
    this.#hasCrashed = true;
  }

  /** The next page is there. */
  begin(session: DevToolsSession) {
    // A page could ask, load itself anew, and so ask without end.
    if (this.#isUsed) this.#messages = { count: 0, isSilenced: false };
    this.#isUsed = false;
    this.#leaving = undefined;
    this.#hasCrashed = false;
    // The browser may still be letting it in. What the page is asked once it is to be left would then wait for the next one.
    this.#told = session.trySend('Runtime.evaluate', { expression: '0' });
  }

  /** The page that is there stays: a link has led to a file, or nowhere. Who has left it is asked anew. */
  async noteStay() {
    const leaving = this.#leaving;
    // A question that is still open, and "Stay", are for what the page itself asks next.
    const hasLeft = await Promise.race([leaving ?? false, Promise.resolve(false)]);
    if (hasLeft && this.#leaving === leaving) this.#leaving = undefined;
  }

  setShown(isShown: boolean) {
    this.#isShown = isShown;
    if (isShown) for (const resolve of this.#awaitingShow.splice(0)) resolve();
  }

  /** The page stands still until this is answered. A frame of another site asks from a process of its own. */
  async answer(
    session: DevToolsSession,
    dialog: Protocol.Page.JavascriptDialogOpeningEvent,
    asking: DevToolsSession = session,
  ) {
    const accepted = this.#answer(session, dialog, asking);
    this.answered = accepted.then((accept) => dialog.type !== 'beforeunload' || !accept);
    // A page that says something is there, and stays.
    if (dialog.type !== 'beforeunload') return void (this.#told = Promise.resolve());
    const hear = async () => (await accepted) || (await session.send('Runtime.evaluate', { expression: '0' }));
    // Only when it is over counts. A page that has gone has nothing more to ask.
    this.#told = hear().catch(() => {});
  }

  async #answer(session: DevToolsSession, dialog: Protocol.Page.JavascriptDialogOpeningEvent, asking: DevToolsSession) {
    this.#openDialogs += 1;
    const wasSilenced = this.#messages.isSilenced;
    const answer = await this.#ask(dialog);
    const { accept } = answer;
    // The browser closes the question of a page that is left. The script to end would then be one of the next page.
    const isHeard = await session.send('Page.handleJavaScriptDialog', answer).then(
      () => true,
      () => false,
    );
    this.#openDialogs -= 1;
    if (dialog.type === 'beforeunload' && !accept) this.#leaving = undefined;
    // A script that asks without end would go on with it, unseen.
    const isEndless = wasSilenced ? ++this.#messages.count % UNHEARD_LIMIT === 0 : isHeard;
    if (this.#messages.isSilenced && isEndless) await asking.trySend('Runtime.terminateExecution');
    return accept;
  }

  async #ask(dialog: Protocol.Page.JavascriptDialogOpeningEvent): Promise<Protocol.Page.HandleJavaScriptDialogRequest> {
    const { type, message, url, defaultPrompt = '' } = dialog;
    if (type === 'beforeunload') return { accept: await (this.#leaving ??= this.#askToLeave()) };
    if (this.#messages.isSilenced) return { accept: false };
    const turn = await this.awaitTurn();
    const site = (URL.canParse(url) && new URL(url).host) || 'This page';
    const answers = type === 'alert' ? ['Close'] : ['OK', 'Cancel'];
    // The message covers the whole window, so a page could keep it for good.
    const buttons = this.#messages.count++ > 0 ? [...answers, 'No more messages'] : answers;
    const says = { message: `${site} says`, detail: message };
    const options = { ...says, buttons, cancelId: answers.length - 1, ...turn };
    const field = type === 'prompt' ? defaultPrompt : undefined;
    const { button, text } = await this.dialogs.prompt({ ...options, text: field }, this.window);
    this.#messages.isSilenced ||= button === answers.length;
    return { accept: button === 0, promptText: text };
  }

  #askToLeave(): Promise<boolean> {
    return this.#confirm('Leave this page?', 'What you entered may be lost.', ['Leave', 'Stay']);
  }

  /** The page is the answer to a form, which has to be sent once more for it. */
  mayRepeat(): Promise<boolean> {
    const detail = 'To refresh this page, what you entered before it is sent once more.';
    return this.#confirm('Send the form again?', detail, ['Send again', 'Cancel']);
  }

  async #confirm(message: string, detail: string, buttons: [yes: string, no: string]): Promise<boolean> {
    const turn = await this.awaitTurn();
    return (await this.dialogs.message({ message, detail, buttons, ...turn }, this.window)) === 0;
  }

  /** A page that nobody sees has nothing to ask. */
  async awaitTurn(): Promise<Turn> {
    if (!this.#isShown) await new Promise<void>((resolve) => this.#awaitingShow.push(resolve));
    const turn = await this.turn();
    return this.#isShown ? turn : this.awaitTurn();
  }

  /** Goes where the person wants, also from a page whose script runs on and on. */
  async leave(session: DevToolsSession, requests: GuestRequests, url: string, go: () => Promise<unknown>) {
    this.#isUsed = true;
    this.#leaving = undefined;
    const isSilent = (await beforeSilence(this.#told)) === false;
    const isStuck = this.#watchScript(session);
    requests.expect(url, async () => {
      // The next page is there, and this one would keep it waiting.
      if (isSilent || (await isStuck())) await this.#endScripts(session);
    });
    // Fails only when the page has gone, and the guest's status tells of that.
    go().catch(() => {});
    if (!(await isStuck()) || !requests.isExpecting) return;
    // The page wants to ask before it goes, and is busy.
    const leaving = (this.#leaving = this.#askToLeave());
    const isLeft = await leaving;
    if (!requests.isExpecting) return;
    if (isLeft) await this.#endScripts(session);
    // Who has gone elsewhere since does not stay.
    else if (this.#leaving === leaving) await session.trySend('Page.stopLoading');
  }

  /** Ends the script that runs on and on, and those that the clicks begin which have waited for it. */
  async #endScripts(session: DevToolsSession) {
    const end = Date.now() + SILENCE_MS;
    let answers = 0;
    while (answers < 3 && Date.now() < end) {
      const answer = session.trySend('Runtime.evaluate', { expression: '0' }).then(() => true);
      const isAnswering = await Promise.race([answer, delay(RESTART_MS, false, { ref: false })]);
      answers = isAnswering ? answers + 1 : 0;
      if (!isAnswering) void session.trySend('Runtime.terminateExecution');
    }
  }

  /** Answers whether the page's script still leaves no time for an answer, after it had some. */
  #watchScript(session: DevToolsSession): () => Promise<boolean> {
    let isSilent = !this.isAsking && !this.#hasCrashed;
    const hear = () => (isSilent = false);
    // Asked before the page is: once it has agreed to be left, it answers nothing.
    const answer = isSilent && session.send('Runtime.evaluate', { expression: '0' }).then(hear, hear);
    const patience = Promise.race([answer, delay(SILENCE_MS, undefined, { ref: false })]);
    return async () => {
      await patience;
      return isSilent && !this.isAsking;
    };
  }

  /** Whether the page would ask before it is left. One that is busy might, when the person has done something there. */
  async wouldAsk(session: DevToolsSession, patience = SILENCE_MS): Promise<boolean> {
    // One that has crashed would not answer.
    if (this.#hasCrashed) return false;
    const answer = session.send('Runtime.evaluate', { expression: WOULD_ASK }).then(
      ({ result }) => result.value === true,
      () => false,
    );
    return Promise.race([answer, delay(patience, this.#isUsed, { ref: false })]);
  }

  /** Whether the page, by this name, may be closed. */
  async mayClose(session: DevToolsSession, name: () => string): Promise<boolean> {
    if (!(await this.wouldAsk(session))) return true;
    // The person may have closed it from another window.
    await this.window.show();
    const options: MessageBoxOptions = {
      message: 'Close this page?',
      detail: `What you entered in “${name()}” may be lost.`,
      buttons: ['Close', 'Keep open'],
    };
    return (await this.dialogs.message(options, this.window)) === 0;
  }
}
