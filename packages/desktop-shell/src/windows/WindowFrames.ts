import { setTimeout as wait } from 'node:timers/promises';
import { bringBackFrame } from '#page';
import type { Protocol } from 'devtools-protocol';
import type { DevToolsPipe, DevToolsSession } from '../browser/DevToolsPipe';
import type { ChordOptions } from '../DesktopShell';

/** The shell's own JavaScript world in every frame: it sees the same document, and the page sees nothing of it. */
const SHELL_WORLD = 'shell';

type EvaluateOptions = Pick<Protocol.Runtime.EvaluateRequest, 'awaitPromise' | 'returnByValue' | 'userGesture'>;

/** A frame that crashes sooner after the last time may do so again and again. */
const CRASH_PAUSE_MS = 60_000;

const PAGE_LIMIT_MS = 3000;
const PAGE_RETRY_MS = 10;

/** The script itself failed. Any other failure means that the page went away. */
export class PageException extends Error {}

interface FrameContext {
  id: number;
  frameId: string;
}

export interface FramePlace {
  session: DevToolsSession;
  frameId: string;
}

interface WindowFramesOptions<Report> {
  /**
   * The script that runs in each frame before the frame's own, in the shell's world. Asked for each frame that opens in a
   * process of its own.
   */
  watch: () => string;
  /** A script that also runs in each frame, in the world of its page. */
  limit?: string;
  /** Called for each session of the protocol while its page or frame waits. */
  prepareSession?(session: DevToolsSession): Promise<unknown>;
  /** Whether frames come back after their process has ended. */
  bringsBack?: boolean;
  /** What the scripts tell with `reportToShell`. */
  onReport(report: Report, place: FramePlace): Promise<unknown>;
}

/**
 * All frames of one window's page, or of one guest, however deep: frames of other sites live in processes with sessions of
 * their own, and wait there until the scripts are in place.
 */
export class WindowFrames<Report = unknown> {
  readonly #contexts = new Map<DevToolsSession, FrameContext[]>();
  readonly #parents = new Map<DevToolsSession, DevToolsSession>();
  /** When which frame crashed. */
  readonly #crashes = new Map<string, number>();
  #chords: readonly string[] = [];
  #repeatableChords: readonly string[] = [];
  #menuChords: readonly string[] = [];
  #menuRests = false;
  #media: string | undefined;

  constructor(
    private readonly pipe: DevToolsPipe,
    readonly main: DevToolsSession,
    readonly mainFrameId: string,
    private readonly options: WindowFramesOptions<Report>,
  ) {}

  async prepare(): Promise<void> {
    await this.#prepareSession(this.main);
  }

  setChords(chords: readonly string[], { repeatable = [], menuRests = false }: ChordOptions = {}) {
    this.#chords = chords;
    this.#repeatableChords = repeatable;
    this.#menuRests = menuRests;
    this.#pushChordsToAll();
  }

  /** Chords that only count when neither `setChords` nor the page wants them. */
  setMenuChords(chords: readonly string[]) {
    // The menu is drawn anew with every command that comes, and its chords mostly stay.
    if (chords.join() === this.#menuChords.join()) return;
    this.#menuChords = chords;
    this.#pushChordsToAll();
  }

  has(frameId: string): boolean {
    return this.sessionOf(frameId) !== undefined;
  }

  /** That of the process in which a frame lives. */
  sessionOf(frameId: string): DevToolsSession | undefined {
    const isThere = (contexts: FrameContext[]) => contexts.some((context) => context.frameId === frameId);
    return [...this.#contexts].find(([, contexts]) => isThere(contexts))?.[0];
  }

  /** Where the files of the page's latest drop or choice lie; an empty text for what is no file of the disk. */
  async filePaths(): Promise<string[]> {
    const { objectId } = await this.#evaluate('frameHandle.files', { returnByValue: false });
    if (!objectId) return [];
    const { result } = await this.main.send('Runtime.getProperties', { objectId, ownProperties: true });
    const files = result.filter(({ name, value }) => /^\d+$/.test(name) && value?.objectId);
    return Promise.all(
      files.map(async ({ value }) => {
        const info = await this.main.send('DOM.getFileInfo', { objectId: value?.objectId ?? '' });
        return info.path;
      }),
    );
  }

  /** `prefers-color-scheme` in every frame; undefined leaves it to the system. */
  setColorScheme(scheme: 'light' | 'dark' | undefined) {
    this.#media = scheme;
    for (const session of this.#contexts.keys()) this.#pushColorScheme(session);
  }

  /**
   * Runs an expression in the shell's world of the page itself; fails when the page goes away meanwhile. By a `userGesture`
   * the page, too, may do for a moment what takes a click of the person.
   */
  async evaluate(expression: string, { awaitPromise = false, userGesture = true } = {}): Promise<unknown> {
    return (await this.#evaluate(expression, { awaitPromise, userGesture, returnByValue: true })).value;
  }

  async #evaluate(expression: string, options: EvaluateOptions): Promise<Protocol.Runtime.RemoteObject> {
    const contextId = await this.#mainContext();
    const evaluation = this.main.send('Runtime.evaluate', { ...options, expression, contextId });
    const { result, exceptionDetails } = await evaluation.catch((error: Error) => {
      // The page changed just before, so nothing has run yet: the next page is as good.
      if (error.message !== 'Cannot find context with specified id') throw error;
      this.#forget(this.main, ({ id }) => id === contextId);
      return { result: undefined, exceptionDetails: undefined };
    });
    if (exceptionDetails) throw new PageException(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result ?? this.#evaluate(expression, options);
  }

  /** The shell's world in the page itself; between two pages there is none for a moment. */
  async #mainContext(): Promise<number> {
    for (const start = Date.now(); Date.now() - start < PAGE_LIMIT_MS; await wait(PAGE_RETRY_MS)) {
      const context = this.#contexts.get(this.main)?.find(({ frameId }) => frameId === this.mainFrameId);
      if (context) return context.id;
    }
    throw new Error('The window shows no page.');
  }

  /** Runs an expression in the shell's world of one frame; a frame that is gone runs nothing. */
  async evaluateIn({ session, frameId }: FramePlace, expression: string): Promise<void> {
    const context = this.#contexts.get(session)?.find((candidate) => candidate.frameId === frameId);
    if (!context) return;
    await session.trySend('Runtime.evaluate', { expression, contextId: context.id, userGesture: true });
  }

  #forget(session: DevToolsSession, isGone: (context: FrameContext) => boolean) {
    const contexts = this.#contexts.get(session) ?? [];
    this.#contexts.set(
      session,
      contexts.filter((context) => !isGone(context)),
    );
  }

  /** The position in the window's page of a position in one of its frames. */
  async positionInWindow({ session, frameId }: FramePlace, x: number, y: number): Promise<{ x: number; y: number }> {
    const parent = this.#parents.get(session);
    // A frame that shares its parent's process is an element of the same session; one with a process of its own is an
    // element of the parent's session.
    const isRoot = frameId === (await session.send('Page.getFrameTree')).frameTree.frame.id;
    if (isRoot && !parent) return { x, y };
    const host = isRoot && parent ? parent : session;
    const { backendNodeId } = await host.send('DOM.getFrameOwner', { frameId });
    const { model } = await host.send('DOM.getBoxModel', { backendNodeId });
    const [left = 0, top = 0] = model.content;
    const rootFrameId = (await host.send('Page.getFrameTree')).frameTree.frame.id;
    return this.positionInWindow({ session: host, frameId: rootFrameId }, x + left, y + top);
  }

  async #prepareSession(session: DevToolsSession) {
    this.#contexts.set(session, []);
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.name !== SHELL_WORLD) return;
      const { frameId } = context.auxData as { frameId: string };
      this.#contexts.get(session)?.push({ id: context.id, frameId });
      if (this.#chords.length + this.#menuChords.length > 0) this.#pushChords(session, context.id);
    });
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      this.#forget(session, ({ id }) => id === executionContextId);
    });
    session.on('Runtime.executionContextsCleared', () => this.#forget(session, () => true));
    session.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      const context = this.#contexts.get(session)?.find(({ id }) => id === executionContextId);
      const place = { session, frameId: context?.frameId ?? this.mainFrameId };
      // The page or the whole window may go while its report is looked at, and then it no longer matters.
      this.options.onReport(JSON.parse(payload) as Report, place).catch(() => {});
    });
    session.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (targetInfo.type === 'iframe')
        return void this.#attachFrame({ session, frameId: targetInfo.targetId }, sessionId);
      void this.pipe.session(sessionId).trySend('Runtime.runIfWaitingForDebugger');
      void session.trySend('Target.detachFromTarget', { sessionId });
    });
    session.on('Target.detachedFromTarget', ({ sessionId }) => {
      const gone = this.pipe.session(sessionId);
      this.#contexts.delete(gone);
      this.#parents.delete(gone);
    });

    this.#pushColorScheme(session);
    const { limit, prepareSession } = this.options;
    // In a frame's session scripts can only be added once its page domain is on.
    await Promise.all([
      session.send('Page.enable'),
      session.send('Runtime.enable'),
      // Else each error that a page makes, thrown or not, looks for its place in the source: 80 ms for a large script.
      session.send('Runtime.setMaxCallStackSizeToCapture', { size: 0 }),
      session.send('Runtime.addBinding', { name: 'reportToShell', executionContextName: SHELL_WORLD }),
      session.send('Page.addScriptToEvaluateOnNewDocument', {
        source: this.options.watch(),
        worldName: SHELL_WORLD,
        runImmediately: true,
      }),
      limit && session.send('Page.addScriptToEvaluateOnNewDocument', { source: limit, runImmediately: true }),
      prepareSession?.(session),
      session.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        // Some versions of the browser also have workers wait that nobody asked for, and only who gets them can let them go.
        filter: [{ type: 'iframe' }, { type: 'worker' }, { exclude: true }],
      }),
    ]);
  }

  async #attachFrame(place: FramePlace, sessionId: string) {
    const session = this.pipe.session(sessionId);
    this.#parents.set(session, place.session);
    // The frame around it may be gone, too.
    if (this.options.bringsBack) session.on('Inspector.targetCrashed', () => this.#bringBack(place).catch(() => {}));
    // A frame may be gone before it is prepared.
    await this.#prepareSession(session).catch(() => {});
    void session.trySend('Runtime.runIfWaitingForDebugger');
  }

  async #bringBack({ session, frameId }: FramePlace) {
    const isRepeated = Date.now() - (this.#crashes.get(frameId) ?? 0) < CRASH_PAUSE_MS;
    this.#crashes.set(frameId, Date.now());
    const { backendNodeId } = await session.send('DOM.getFrameOwner', { frameId });
    const { object } = await session.send('DOM.resolveNode', { backendNodeId });
    await session.send('Runtime.callFunctionOn', {
      objectId: object.objectId,
      functionDeclaration: bringBackFrame.toString(),
      arguments: [{ value: isRepeated }],
    });
  }

  #pushChordsToAll() {
    for (const [session, contexts] of this.#contexts) {
      for (const { id } of contexts) this.#pushChords(session, id);
    }
  }

  #pushChords(session: DevToolsSession, contextId: number) {
    const menuChords = this.#menuRests ? [] : this.#menuChords;
    const lists = [this.#chords, this.#repeatableChords, menuChords].map((list) => JSON.stringify(list));
    const expression = `frameHandle.setChords(${lists.join()})`;
    void session.trySend('Runtime.evaluate', { expression, contextId });
  }

  #pushColorScheme(session: DevToolsSession) {
    const features = [{ name: 'prefers-color-scheme', value: this.#media ?? '' }];
    void session.trySend('Emulation.setEmulatedMedia', { features });
  }
}
