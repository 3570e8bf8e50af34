import { setTimeout as delay } from 'node:timers/promises';
import { pressedKey } from '@vorn/kernel/keys';
import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { runEditCommand } from '../browser/runEditCommand';
import type { Dialogs, Guest, GuestEvents, GuestState, MenuItem, MenuPosition, ShellPort } from '../DesktopShell';
import { Emitter } from '../Emitter';
import type { GuestReport } from '../scripts/reports';
import type { BrowserWindow } from '../windows/BrowserWindow';
import type { FramePlace } from '../windows/WindowFrames';
import { awaitTurn, type LastDeed } from './awaitTurn';
import { GuestNavigation } from './GuestNavigation';
import { GuestPictures } from './GuestPictures';
import { GuestPlaces } from './GuestPlaces';
import { GuestQuestions, SILENCE_MS } from './GuestQuestions';
import { GuestStatus } from './GuestStatus';
import { GuestTools } from './GuestTools';
import { GuestView } from './GuestView';
import { loadIcon } from './loadIcon';
import type { ClipboardContent, GuestOpening, KeyMessage, Loss, PastedFile, ViewMessage } from './messages';
import { openGuestPage, type OpenPage, type PageSurroundings } from './openGuestPage';

export interface GuestSurroundings extends PageSurroundings {
  dialogs: Dialogs;
  lastDeed: LastDeed;
  zoom(windowId: number, factor: number, url: string): Promise<void>;
  /** The browser of the windows. */
  windowBrowser: DevToolsSession;
  openTools(url: string): Promise<string>;
  onError(message: string, error: unknown): void;
}

/** Who quits the program waits for this. */
const SHORT_SILENCE_MS = 1000;

/** One guest: a page in the browser of guests, and the port to its view in a window. */
export class GuestPage extends Emitter<GuestEvents> implements Guest {
  readonly #status: GuestStatus;
  readonly #pictures: GuestPictures;
  readonly #tools: GuestTools;
  readonly #questions: GuestQuestions;
  readonly #navigation: GuestNavigation;
  readonly #places: GuestPlaces;
  readonly #view: GuestView;
  #page: Promise<OpenPage | undefined>;
  #isClosed = false;
  /** Whether the page has crashed, and no other one is there yet. */
  #isLost = false;
  /** Where the first page was, until it begins. */
  #scrolled: GuestOpening['scrolled'];
  /** Settles when the latest change of the zoom is done. */
  #zoomed = Promise.resolve();
  readonly purpose: string;
  /** Those of the page, once there is one. */
  frames: OpenPage['frames'] | undefined;
  /** When the person last did something in the page, other than to write or to read on, or went elsewhere with it. */
  lastUse = -Infinity;
  #loss: Loss = 0;
  /** Settles when the page has heard of the latest click. */
  #clicked = Promise.resolve();
  /** Settles when the page has what was pasted last, or stands still: the person's next deed comes after it. */
  #pasted: Promise<unknown> = Promise.resolve();
  #isShown = false;
  /** As far as the browser has said. */
  #isResting = false;
  /** The keys that the page was too busy for. It may hear of them after all, and has nothing more to say to them. */
  readonly #missed = new Set<string>();

  constructor(
    public id: number,
    private window: BrowserWindow,
    { url, pixelRatio, scrolled, purpose }: GuestOpening,
    port: ShellPort,
    private readonly surroundings: GuestSurroundings,
  ) {
    super();
    this.#scrolled = scrolled;
    this.purpose = purpose;
    this.#view = new GuestView({
      receive: (message) => this.#receive(message),
      hide: () => this.#hide(),
      mustStay: async () => this.#loss === 2 || this.wouldAsk(),
      close: () => void this.close(),
    });
    this.#status = new GuestStatus(url !== '', {
      changed: (state) => this.emit('changed', state),
      navigated: (address) => this.emit('navigated', address),
    });
    this.#tools = new GuestTools(surroundings, () => this.showColorScheme());
    const turn = () => awaitTurn(surroundings.lastDeed, () => this.lastUse);
    this.#questions = new GuestQuestions(surroundings.dialogs, window, turn);
    this.#navigation = new GuestNavigation(this.#questions, surroundings.signIns);
    this.#places = new GuestPlaces(
      async () => (await this.#page)?.frames,
      () => this.#pictures.size.pixelRatio * this.state.zoomFactor,
    );
    this.#pictures = new GuestPictures(pixelRatio, (picture, number) =>
      this.#view.tell({ kind: 'picture', number, bytes: new Uint8Array(picture) }),
    );
    this.#page = this.#open(url);
    this.#connect(port);
  }

  get state(): GuestState {
    return this.#status.state;
  }

  // --- the page ------------------------------------------------------------------------------------------------------

  async #open(url: string): Promise<OpenPage | undefined> {
    try {
      return await this.#openPage(url);
    } catch (error) {
      this.surroundings.onError('A web page could not be opened.', error);
      this.#status.endLoad();
      this.#view.tell({ kind: 'failed', message: 'The browser for web pages could not be started.' });
      return undefined;
    }
  }

  async #openPage(url: string): Promise<OpenPage> {
    const page = await openGuestPage(this.surroundings, {
      pixelRatio: this.#pictures.size.pixelRatio,
      zoomFactor: () => this.state.zoomFactor,
      onFailure: (reason) => this.#status.noteFailure(reason),
      mayRepeat: () => this.#questions.mayRepeat(),
      onWindow: (address) => void this.#use((opened) => this.#navigation.loadInstead(opened, address)),
      onFileChooser: (session, chooser) => {
        this.#chooseFiles(session, chooser).catch((error: unknown) =>
          this.surroundings.onError('No file could be chosen for a web page.', error),
        );
      },
      onReport: (report, place) => this.#onReport(report, place),
    });
    const { session, frames, target } = page;
    this.frames = frames;
    this.#listen(page);
    await Promise.all([frames.prepare(), this.#pictures.follow(session, target.scale)]);
    void session.trySend('Runtime.runIfWaitingForDebugger');
    void target.browserEnded.then(() => this.#onCrashed(page));
    if (url !== '') void this.#navigation.load(page, url);
    return page;
  }

  #listen({ session, frames, target, requests }: OpenPage) {
    /** Whether the next page is the answer to a form. */
    let isSending = false;
    session.on('Page.frameRequestedNavigation', ({ frameId, reason }) => {
      if (frameId === target.targetId) isSending = reason.startsWith('formSubmission');
    });
    this.#status.follow(session, target.targetId, (frame) => {
      this.#questions.begin(session);
      this.#isLost = false;
      // Behind a link one may come back to one's words, and to a form that could not be sent.
      if (isSending && frame.unreachableUrl === undefined && this.#loss === 2) this.#setLoss(1);
      isSending = false;
      this.#missed.clear();
      requests.arrive(frame);
    });
    const onLoadEnd = ({ frameId }: { frameId: string }) => {
      if (frameId !== target.targetId) return;
      requests.isUnderWay = false;
      isSending = false;
      void this.#questions.noteStay();
    };
    session.on('Page.frameStoppedLoading', onLoadEnd);
    // Of a link to a file that is to be saved, no load begins that could stop.
    session.on('Page.downloadWillBegin', onLoadEnd);
    session.on('Page.javascriptDialogOpening', (dialog) => {
      void this.#questions.answer(session, dialog, frames.sessionOf(dialog.frameId));
    });
    session.on('Inspector.targetCrashed', () => {
      this.#questions.noteCrash();
      this.#onLost();
    });
  }

  async #chooseFiles(session: DevToolsSession, { mode, backendNodeId }: Protocol.Page.FileChooserOpenedEvent) {
    // Its number is also that of a field in the next page, which may be there before the person has chosen.
    const { object } = await session.send('DOM.resolveNode', { backendNodeId });
    const options = { multiple: mode === 'selectMultiple', ...(await this.#questions.awaitTurn()) };
    const files = await this.surroundings.dialogs.open(options, this.window);
    if (files.length === 0) return;
    this.#noteLoss(2);
    await session.trySend('DOM.setFileInputFiles', { files, objectId: object.objectId });
  }

  async #onCrashed(lost: OpenPage) {
    if (this.#isClosed || (await this.#page) !== lost) return;
    this.#page = Promise.resolve(undefined);
    this.#onLost();
  }

  /** What was on its way does not come any more. */
  #onLost() {
    this.#isLost = true;
    this.#status.endLoad();
    this.#view.tell({ kind: 'crashed' });
  }

  async #use(action: (page: OpenPage) => unknown) {
    const page = await this.#page;
    // A page that is gone does nothing.
    if (page) await Promise.resolve(action(page)).catch(() => {});
  }

  async #onReport(report: GuestReport, place: FramePlace) {
    switch (report.kind) {
      case 'title':
        this.#status.change({ title: report.title });
        return this.#view.tell(report);
      case 'scrolled': {
        const before = this.#scrolled;
        this.#scrolled = undefined;
        if (!before) return this.#view.tell(report);
        return this.#use(({ frames }) => frames.evaluateIn(place, `guestHandle.comeBack(${JSON.stringify(before)})`));
      }
      case 'cursor':
      case 'tooltip':
      case 'selected':
        return this.#view.tell(report);
      case 'unused-key':
        // No event tells of what is copied from a PDF file.
        if (report.chord === 'Ctrl+KeyC') void this.#use(({ target }) => this.#tellCopied(target.clipboard.take()));
        if (!this.#missed.delete(report.chord)) this.#view.tell(report);
        return;
      case 'focused':
        this.#places.keyboard = place;
        return;
      case 'used':
        this.lastUse = Date.now() - report.ago;
        return;
      case 'context-menu': {
        this.#places.keyboard = place;
        const position = await this.#places.inWindow(place, report.menu.x, report.menu.y);
        return this.emit('context-menu', { ...report.menu, ...position });
      }
      case 'field': {
        this.#places.field = place;
        const box = await this.#places.boxInView(place, report.field.box);
        return this.#view.tell({ kind: 'field', field: { ...report.field, box } });
      }
      case 'suggestions': {
        this.#places.field = place;
        const box = await this.#places.boxInView(place, report.suggestions.box);
        return this.#view.tell({ kind: 'suggestions', suggestions: { ...report.suggestions, box } });
      }
      case 'form':
        return this.#navigation.noteForm(place, report.url);
      case 'copied':
        return this.#use(({ target }) => this.#tellCopied(target.clipboard.take()));
    }
  }

  // --- the view in a window ------------------------------------------------------------------------------------------

  #connect(port: ShellPort) {
    this.#view.connect(port);
    // A page that is lost has only to be loaded again.
    void this.#page.then((page) => (page || this.#isLost) && this.#view.tell({ kind: 'ready', id: this.id }));
  }

  #hide() {
    this.#setShown(false);
    this.#pictures.changeView();
  }

  /** A page that nobody sees rests, as in a tab behind others. One in fullscreen view does not: the browser refuses. */
  #setShown(isShown: boolean) {
    this.#questions.setShown(isShown);
    this.#pictures.setShown(isShown);
    this.#isShown = isShown;
    if (isShown !== this.#isResting) return;
    const bounds = { windowState: isShown ? 'normal' : 'minimized' } as const;
    void this.#use(async ({ target: { pipe, windowId } }) => {
      await pipe.browser.send('Browser.setWindowBounds', { windowId, bounds });
      this.#isResting = !isShown;
      // Somebody may have come or gone meanwhile. To wake a page that does not rest would end its fullscreen view.
      if (this.#isShown !== isShown) this.#setShown(this.#isShown);
    });
  }

  /**
   * The page goes on in another view, under another number: whoever knew it by the old one has nothing more to do with it.
   * Answers whether there is a page worth it.
   */
  move(id: number, window: BrowserWindow, port: ShellPort): boolean {
    this.#view.tell({ kind: 'moved' });
    if (this.state.url === '' && !this.state.isLoading) {
      void this.close();
      return false;
    }
    this.#hide();
    this.id = id;
    this.window = window;
    this.#questions.window = window;
    this.#connect(port);
    this.#view.tell({ kind: 'title', title: this.state.title });
    this.#view.tell({ kind: 'loss', loss: this.#loss });
    if (this.#isLost) this.#view.tell({ kind: 'crashed' });
    return true;
  }

  #receive(message: ViewMessage) {
    if (this.#questions.isAsking && ('text' in message || 'content' in message)) {
      // A page that stands still would hear nothing of it.
      return void this.#questions.answered.then((isThere) => isThere && this.#receive(message));
    }
    this.#noteLoss(lossBy(message));
    switch (message.kind) {
      case 'size':
        return this.#pictures.resize(message);
      case 'shown':
        return this.#setShown(message.isShown);
      case 'drawn':
        return this.#pictures.drawn(message.number);
      case 'mouse': {
        this.#places.view = message.view;
        if (message.type === 'mousePressed') this.#questions.noteUse();
        const hasHeard = this.#act(({ input }) => input.mouse(message));
        if (message.type === 'mouseReleased') this.#clicked = hasHeard;
        return;
      }
      case 'key':
        if (message.type === 'keyDown' && !message.isRepeat) this.#questions.noteUse();
        return void this.#press(message);
      case 'composition':
        return void this.#act(({ input }) => input.compose(message.text, message.start, message.end));
      case 'text':
        return void this.#act(({ input }) => input.write(message.text));
      case 'paste':
        return this.#pasteContent(message.content, message.files);
      case 'selection':
        return this.#pasteSelection(message.text);
      case 'drop':
        return void this.#act(({ input }) => input.drop(message));
      case 'chosen':
        return void this.#act(({ frames }) => {
          const expression = `guestHandle.choose(${JSON.stringify(message.value)})`;
          return this.#places.field && frames.evaluateIn(this.#places.field, expression);
        });
      case 'reload':
        return void this.#reload(false);
      case 'end':
        return void this.close();
    }
  }

  /** What the page has no time to hear is left to the program: it may be what brings the page back. */
  async #press(message: KeyMessage) {
    const hasHeard = this.#act(({ input }) => input.key(message)).then(() => !this.#isLost);
    if (message.type !== 'keyDown' || message.isRepeat || message.text !== '') return;
    if (await Promise.race([hasHeard, delay(SILENCE_MS, false, { ref: false })])) return;
    // The page has a use for the key: it asks the person about it.
    if (this.#questions.isAsking) return;
    const chord = chordOf(message);
    this.#missed.add(chord);
    this.#view.tell({ kind: 'unused-key', chord });
  }

  /** A click after words makes it no less. */
  #noteLoss(loss: Loss) {
    if (loss > this.#loss) this.#setLoss(loss);
  }

  #setLoss(loss: Loss) {
    this.#loss = loss;
    this.#view.tell({ kind: 'loss', loss });
  }

  /** What the person does in the page, in this order. */
  async #act(action: (page: OpenPage) => unknown) {
    await this.#pasted;
    // The page may ask about what was pasted.
    if (this.#questions.isAsking && !(await this.#questions.answered)) return;
    await this.#use(action);
  }

  /** `paste` settles when the page has pasted. Nobody waits for it beyond `silence`, which begins as soon as the person pastes. */
  #paste(paste: (page: OpenPage, silence: Promise<void>) => Promise<unknown>) {
    const silence = delay(SILENCE_MS, undefined, { ref: false });
    this.#pasted = Promise.race([this.#act((page) => paste(page, silence)), silence]);
  }

  #pasteSelection(text: string) {
    const hasHeard = this.#clicked;
    this.#paste(async ({ frames }) => {
      await hasHeard;
      const expression = `guestHandle.pasteSelection(${JSON.stringify(text)})`;
      if (this.#places.keyboard) await frames.evaluateIn(this.#places.keyboard, expression);
    });
  }

  #pasteContent(content: ClipboardContent, files: readonly PastedFile[]) {
    this.#paste(({ frames, session, input, target }, silence) => {
      if (files.length === 0) return this.#tellCopied(target.clipboard.paste(content, () => input.paste(), silence));
      const place = this.#places.keyboard ?? { session, frameId: target.targetId };
      const sent = files.map(({ bytes, ...file }) => ({ ...file, data: Buffer.from(bytes).toString('base64') }));
      const text = JSON.stringify(content.text);
      return frames.evaluateIn(place, `guestHandle.pasteFiles(${JSON.stringify(sent)}, ${text})`);
    });
  }

  async #tellCopied(copied: Promise<ClipboardContent | undefined>) {
    const content = await copied;
    if (content) this.#view.tell({ kind: 'copied', content });
  }

  // --- what the program wants of the page ----------------------------------------------------------------------------

  /** Whoever goes elsewhere waits for what the page asks before. */
  #go(way: (page: OpenPage) => unknown) {
    this.lastUse = Date.now();
    void this.#use(way);
  }

  load(url: string) {
    this.#go((page) => this.#navigation.load(page, url));
  }

  rename(url: string) {
    void this.#use(async (page) => {
      const expression = `history.replaceState(history.state, '', ${JSON.stringify(url)})`;
      const { exceptionDetails } = await page.session.send('Runtime.evaluate', { expression });
      // A page that could not be loaded has nothing to keep.
      if (exceptionDetails) await this.#navigation.load(page, url);
    });
  }

  goBack() {
    this.#go((page) => this.#navigation.step(page, -1));
  }

  goForward() {
    this.#go((page) => this.#navigation.step(page, 1));
  }

  reload({ ignoreCache = false } = {}) {
    this.lastUse = Date.now();
    void this.#reload(ignoreCache);
  }

  async #reload(ignoreCache: boolean) {
    const page = await this.#page;
    if (page) await this.#navigation.reload(page, this.state.url, ignoreCache);
    else this.#page = this.#open(this.state.url);
  }

  changeZoom(next: (factor: number) => number) {
    const change = async ({ target }: OpenPage) => {
      const { windowId } = await target.pipe.browser.send('Browser.getWindowForTarget', { targetId: target.targetId });
      await this.surroundings.zoom(windowId, next(this.state.zoomFactor), this.state.url);
    };
    this.#zoomed = this.#zoomed.then(() => this.#use(change));
  }

  /** This page, or another one of the same host, has been zoomed. */
  onZoomed(zoomFactor: number) {
    this.#status.change({ zoomFactor });
  }

  showColorScheme() {
    void this.#use(({ frames }) => frames.setColorScheme(this.surroundings.colorScheme()));
  }

  openDeveloperTools() {
    void this.#use(({ target }) => this.#tools.show(target));
  }

  async loadIcon(limit: number, address?: string): Promise<string | undefined> {
    const page = await this.#page;
    return page && loadIcon({ ...page, address, pageUrl: this.state.url, rules: this.surroundings.rules() }, limit);
  }

  async showMenu(items: readonly MenuItem[], position: MenuPosition) {
    await this.window.showGuestMenu(items, position);
  }

  async replaceWord(text: string) {
    const place = this.#places.keyboard;
    await this.#use(async ({ frames, input }) => {
      if (place) await frames.evaluateIn(place, 'guestHandle.selectWord()');
      input.write(text);
    });
  }

  /** An editing command of the window's menus. */
  edit(command: string) {
    void this.#act(({ session }) => runEditCommand(this.#places.keyboard?.session ?? session, command));
  }

  /** Whether the page would ask before somebody leaves it. Answers soon, also when it is busy. */
  async wouldAsk(): Promise<boolean> {
    const page = await this.#page;
    if (!page || page.requests.isUnderWay) return false;
    return this.#questions.wouldAsk(page.session, SHORT_SILENCE_MS);
  }

  async mayClose(): Promise<boolean> {
    const page = await this.#page;
    if (!page || page.requests.isUnderWay) return true;
    return this.#questions.mayClose(page.session, () => this.state.title || this.state.url);
  }

  async close() {
    if (this.#isClosed) return;
    this.#isClosed = true;
    this.#view.end();
    this.emit('closed');
    void this.#tools.close();
    const page = await this.#page;
    if (page) this.surroundings.browser.closePage(page.target);
  }
}

/** What a page that hears of this can lose from then on. */
function lossBy(message: ViewMessage): Loss {
  switch (message.kind) {
    case 'paste':
    case 'drop':
    case 'chosen':
      return 2;
    case 'composition':
    case 'text':
    case 'selection':
      return message.text.trim() === '' ? 0 : 2;
    case 'key':
      // The page may be another one since the key was pressed. With Ctrl or Meta it is a command.
      if (message.type === 'keyUp' || message.modifiers & 6) return 0;
      return message.text.trim() === '' ? 1 : 2;
    case 'mouse':
      return message.type === 'mousePressed' ? 1 : 0;
    default:
      return 0;
  }
}

const chordOf = ({ modifiers, ...key }: KeyMessage) =>
  [modifiers & 2 && 'Ctrl', modifiers & 1 && 'Alt', modifiers & 8 && 'Shift', modifiers & 4 && 'Meta', pressedKey(key)]
    .filter(Boolean)
    .join('+');
