import { describeTarget, watchGuest } from '#page';
import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { runEditCommand } from '../browser/runEditCommand';
import type { Dialogs, Guest, GuestEvents, GuestRules, GuestState, MenuItem, ShellPort } from '../DesktopShell';
import { Emitter } from '../Emitter';
import type { GuestReport } from '../scripts/reports';
import { scriptOf } from '../scripts/scriptOf';
import type { BrowserWindow } from '../windows/BrowserWindow';
import { WindowFrames, type FramePlace } from '../windows/WindowFrames';
import type { GuestBrowser, GuestTarget } from './GuestBrowser';
import { GuestInput } from './GuestInput';
import { GuestPictures } from './GuestPictures';
import { GuestQuestions } from './GuestQuestions';
import { GuestRequests } from './GuestRequests';
import { GuestStatus } from './GuestStatus';
import { GuestTools } from './GuestTools';
import { loadIcon } from './loadIcon';
import type {
  ClipboardContent,
  FieldDescription,
  GuestMessage,
  GuestOpening,
  KeyMessage,
  ViewMessage,
} from './messages';
import { type SignIns, withoutSignIn } from './SignIns';

export interface GuestSurroundings {
  browser: GuestBrowser;
  dialogs: Dialogs;
  signIns: SignIns;
  rules(): GuestRules | undefined;
  colorScheme(): 'light' | 'dark' | undefined;
  zoom(windowId: number, factor: number, url: string): Promise<void>;
  /** The browser of the windows. */
  windowBrowser: DevToolsSession;
  openTools(url: string): Promise<string>;
  onError(message: string, error: unknown): void;
}

/** What stands for a page of the browser. It is opened anew when the browser has ended. */
interface OpenPage {
  target: GuestTarget;
  session: DevToolsSession;
  frames: WindowFrames<GuestReport>;
  input: GuestInput;
  requests: GuestRequests;
}

/** Who quits the program waits for this. */
const SHORT_SILENCE_MS = 1000;

/** A form that goes to a new window does so right after it was read. */
const FORM_MS = 1000;

/** One guest: a page in the browser of guests, and the port to its view in a window. */
export class GuestPage extends Emitter<GuestEvents> implements Guest {
  readonly #status: GuestStatus;
  readonly #pictures: GuestPictures;
  readonly #tools: GuestTools;
  readonly #questions: GuestQuestions;
  readonly #scale: number;
  #page: Promise<OpenPage | undefined>;
  #isClosed = false;
  /** Whether the page has crashed, and no other one is there yet. */
  #isLost = false;
  /** The frame that has the keyboard; undefined for the page itself. */
  #commandPlace: FramePlace | undefined;
  /** The frame in which the person chooses something. */
  #fieldPlace: FramePlace | undefined;
  /** The form that was read last, which may be on its way to a new window. */
  #form: { place: FramePlace; url: string; readAt: number } | undefined;
  /** Where the view lies in the window's page. */
  #view = { left: 0, top: 0 };
  /** Settles when the latest change of the zoom is done. */
  #zoomed = Promise.resolve();

  constructor(
    readonly id: number,
    private readonly window: BrowserWindow,
    { url, pixelRatio }: GuestOpening,
    private readonly port: ShellPort,
    private readonly surroundings: GuestSurroundings,
  ) {
    super();
    this.#scale = pixelRatio;
    this.#status = new GuestStatus(url !== '', {
      changed: (state) => this.emit('changed', state),
      navigated: (address) => this.emit('navigated', address),
    });
    this.#tools = new GuestTools(surroundings);
    this.#questions = new GuestQuestions(surroundings.dialogs, window);
    this.#pictures = new GuestPictures({
      scale: pixelRatio,
      show: (picture, number) => this.#tell({ kind: 'picture', number, bytes: new Uint8Array(picture) }),
    });
    port.onMessage((message) => this.#receive(message as ViewMessage));
    port.onClose(() => void this.#close());
    this.#page = this.#open(url);
    void this.#page.then((page) => page && this.#tell({ kind: 'ready', id }));
  }

  get state(): GuestState {
    return this.#status.state;
  }

  #tell(message: GuestMessage) {
    if (!this.#isClosed) this.port.postMessage(message);
  }

  // --- the page --------------------------------------------------------------------------------------------------------

  async #open(url: string): Promise<OpenPage | undefined> {
    try {
      return await this.#openPage(url);
    } catch (error) {
      this.surroundings.onError('A web page could not be opened.', error);
      this.#status.endLoad();
      this.#tell({ kind: 'failed', message: 'The browser for web pages could not be started.' });
      return undefined;
    }
  }

  async #openPage(url: string): Promise<OpenPage> {
    const { browser, rules, signIns, colorScheme } = this.surroundings;
    const target = await browser.openPage(this.#scale);
    const { session, targetId, pipe } = target;
    const requests = new GuestRequests({
      rules,
      signIns,
      mainFrameId: targetId,
      pageUrl: () => this.state.url,
      failed: (reason) => this.#status.noteFailure(reason),
      mayRepeat: () => this.#questions.mayRepeat(),
    });
    const frames = new WindowFrames<GuestReport>(pipe, session, targetId, {
      watch: () => scriptOf(watchGuest, describeTarget),
      prepareSession: (frameSession) => {
        frameSession.on('Page.windowOpen', (opened) => this.#goInstead(opened.url));
        // A link that is pressed with the middle button, Ctrl or Shift.
        frameSession.on('Page.frameRequestedNavigation', ({ url, disposition }) => {
          if (disposition === 'newTab' || disposition === 'newWindow') this.#goInstead(url);
        });
        frameSession.on('Page.fileChooserOpened', (chooser) => void this.#chooseFiles(frameSession, chooser));
        return Promise.all([
          requests.watch(frameSession),
          frameSession.send('Page.setInterceptFileChooserDialog', { enabled: true }),
        ]);
      },
      onReport: (report, place) => {
        // The page may go while its report is looked at, and then it no longer matters.
        this.#onReport(report, place).catch(() => {});
      },
    });
    frames.setColorScheme(colorScheme());
    const input = new GuestInput(session, () => this.#scale * this.state.zoomFactor);
    const page: OpenPage = { target, session, frames, input, requests };
    this.#listen(page);
    await Promise.all([frames.prepare(), this.#pictures.follow(session)]);
    void session.trySend('Runtime.runIfWaitingForDebugger');
    void target.browserEnded.then(() => this.#onCrashed(page));
    if (url !== '') void this.#navigate(page, url);
    return page;
  }

  #listen({ session, target, requests }: OpenPage) {
    this.#status.follow(session, target.targetId, (url) => {
      this.#questions.begin();
      this.#isLost = false;
      requests.arrive(url);
    });
    session.on('Page.javascriptDialogOpening', (dialog) => void this.#questions.answer(session, dialog));
    session.on('Inspector.targetCrashed', () => {
      this.#questions.noteCrash();
      this.#onLost();
    });
  }

  /** The page, or the person in it, wanted to open another page. */
  #goInstead(url: string) {
    if (!/^https?:/i.test(url)) return;
    const form = this.#form;
    this.#form = undefined;
    const isSent = form?.url === url && Date.now() - form.readAt < FORM_MS;
    void this.#use(({ session, frames }) =>
      isSent ? frames.evaluateIn(form.place, 'guestHandle.sendForm()') : session.send('Page.navigate', { url }),
    );
  }

  async #chooseFiles(session: DevToolsSession, { mode, backendNodeId }: Protocol.Page.FileChooserOpenedEvent) {
    const files = await this.surroundings.dialogs.open({ multiple: mode === 'selectMultiple' }, this.window);
    if (files.length > 0) await session.trySend('DOM.setFileInputFiles', { files, backendNodeId });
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
    this.#tell({ kind: 'crashed' });
  }

  async #use(action: (page: OpenPage) => unknown) {
    const page = await this.#page;
    // A page that is gone does nothing.
    if (page) await Promise.resolve(action(page)).catch(() => {});
  }

  // --- what the program asks -------------------------------------------------------------------------------------------

  load(url: string) {
    void this.#use((page) => this.#navigate(page, url));
  }

  async #navigate({ session, requests }: OpenPage, address: string) {
    const url = this.surroundings.signIns.take(address);
    await this.#questions.leave(session, requests, withoutSignIn(url), () => session.send('Page.navigate', { url }));
  }

  goBack() {
    this.#goTo(-1);
  }

  goForward() {
    this.#goTo(1);
  }

  #goTo(step: -1 | 1) {
    void this.#use(async ({ session, requests }) => {
      const { currentIndex, entries } = await session.send('Page.getNavigationHistory');
      const entry = entries[currentIndex + step];
      if (!entry) return;
      const go = () => session.send('Page.navigateToHistoryEntry', { entryId: entry.id });
      await this.#questions.leave(session, requests, entry.url, go);
    });
  }

  reload({ ignoreCache = false } = {}) {
    void this.#reload(ignoreCache);
  }

  async #reload(ignoreCache: boolean) {
    const page = await this.#page;
    if (!page) {
      this.#page = this.#open(this.state.url);
      return;
    }
    const { session, requests } = page;
    const go = () => session.send('Page.reload', { ignoreCache });
    await this.#questions.leave(session, requests, this.state.url, go);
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

  async showMenu(items: readonly MenuItem[], position: { x: number; y: number }) {
    await this.window.showGuestMenu(items, position);
  }

  async replaceWord(text: string) {
    const place = this.#commandPlace;
    await this.#use(async ({ frames, input }) => {
      if (place) await frames.evaluateIn(place, 'guestHandle.selectWord()');
      input.write(text);
    });
  }

  // --- what the page tells ---------------------------------------------------------------------------------------------

  async #onReport(report: GuestReport, place: FramePlace) {
    switch (report.kind) {
      case 'title':
        this.#status.change({ title: report.title });
        return this.#tell(report);
      case 'cursor':
      case 'tooltip':
      case 'unused-key':
        return this.#tell(report);
      case 'focused':
        this.#commandPlace = place;
        return;
      case 'context-menu': {
        this.#commandPlace = place;
        const position = await this.#positionInWindow(place, report.menu.x, report.menu.y);
        return this.emit('context-menu', { ...report.menu, ...position });
      }
      case 'field': {
        this.#fieldPlace = place;
        const box = await this.#boxInView(place, report.field.box);
        return this.#tell({ kind: 'field', field: { ...report.field, box } });
      }
      case 'suggestions': {
        this.#fieldPlace = place;
        const box = await this.#boxInView(place, report.suggestions.box);
        return this.#tell({ kind: 'suggestions', suggestions: { ...report.suggestions, box } });
      }
      case 'form':
        this.#form = { place, url: report.url, readAt: Date.now() };
        return;
      case 'copied':
        // The clipboard of that browser can only be read by pasting.
        await this.#use(({ frames }) => frames.evaluateIn(place, 'guestHandle.readClipboard()'));
        return runEditCommand(place.session, 'Paste');
      case 'clipboard':
        return this.#tell({ kind: 'copied', content: report.content });
    }
  }

  async #positionInView(place: FramePlace, left: number, top: number) {
    const position = await (await this.#page)?.frames.positionInWindow(place, left, top);
    const { x, y } = position ?? { x: left, y: top };
    return { x: x * this.state.zoomFactor, y: y * this.state.zoomFactor };
  }

  async #boxInView(place: FramePlace, { x, y, width, height }: FieldDescription['box']) {
    const zoom = this.state.zoomFactor;
    return { ...(await this.#positionInView(place, x, y)), width: width * zoom, height: height * zoom };
  }

  async #positionInWindow(place: FramePlace, left: number, top: number) {
    const { x, y } = await this.#positionInView(place, left, top);
    return { x: x + this.#view.left, y: y + this.#view.top };
  }

  /** An editing command of the window's menus. */
  edit(command: string) {
    void this.#use(({ session }) => runEditCommand(this.#commandPlace?.session ?? session, command));
  }

  // --- what the view tells ---------------------------------------------------------------------------------------------

  #receive(message: ViewMessage) {
    switch (message.kind) {
      case 'size':
        return this.#pictures.resize(message.width, message.height);
      case 'shown':
        this.#questions.setShown(message.isShown);
        return this.#pictures.setShown(message.isShown);
      case 'drawn':
        return this.#pictures.drawn(message.number);
      case 'mouse':
        this.#view = message.view;
        if (message.type === 'mousePressed') this.#questions.noteUse();
        return void this.#use(({ input }) => input.mouse(message));
      case 'key':
        if (message.type === 'keyDown' && !message.isRepeat) this.#questions.noteUse();
        // There is no page that could use it, and it may bring the page back.
        if (message.type === 'keyDown' && this.#isLost) this.#tell({ kind: 'unused-key', chord: chordOf(message) });
        return void this.#use(({ input }) => input.key(message));
      case 'composition':
        return void this.#use(({ input }) => input.compose(message.text, message.start, message.end));
      case 'text':
        return void this.#use(({ input }) => input.write(message.text));
      case 'paste':
        return void this.#paste(message.content);
      case 'chosen':
        return void this.#use(({ frames }) => {
          const expression = `guestHandle.choose(${JSON.stringify(message.value)})`;
          return this.#fieldPlace && frames.evaluateIn(this.#fieldPlace, expression);
        });
      case 'reload':
        return this.reload();
    }
  }

  /** Whether the page would ask before somebody leaves it. Answers soon, also when it is busy. */
  async wouldAsk(): Promise<boolean> {
    const page = await this.#page;
    return page !== undefined && this.#questions.wouldAsk(page.session, SHORT_SILENCE_MS);
  }

  async mayClose(): Promise<boolean> {
    const page = await this.#page;
    return !page || this.#questions.mayClose(page.session, () => this.state.title || this.state.url);
  }

  async #paste(content: ClipboardContent) {
    await this.#use(async ({ frames, session, input, target }) => {
      const place = this.#commandPlace ?? { session, frameId: target.targetId };
      await frames.evaluateIn(place, `guestHandle.writeClipboard(${JSON.stringify(content)})`);
      input.paste();
    });
  }

  async #close() {
    if (this.#isClosed) return;
    this.#isClosed = true;
    this.emit('closed');
    void this.#tools.close();
    const page = await this.#page;
    if (page) this.surroundings.browser.closePage(page.target);
  }
}

const chordOf = ({ modifiers, code }: KeyMessage) =>
  [modifiers & 2 && 'Ctrl', modifiers & 1 && 'Alt', modifiers & 8 && 'Shift', modifiers & 4 && 'Meta', code]
    .filter(Boolean)
    .join('+');
