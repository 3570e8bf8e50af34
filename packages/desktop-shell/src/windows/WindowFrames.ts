import { installBridge, limitFrame, watchFrame } from '#page';
import type { Protocol } from 'devtools-protocol';
import type { DevToolsPipe, DevToolsSession } from '../browser/DevToolsPipe';
import { createCodec } from '../bridge/createCodec';
import type { BridgePageOptions, FrameReport, WatchFrameOptions } from '../scripts/reports';
import { scriptOf } from '../scripts/scriptOf';

/** The shell's own JavaScript world in every frame: it sees the same document, and the page sees nothing of it. */
export const SHELL_WORLD = 'shell';

interface FrameContext {
  id: number;
  frameId: string;
}

export interface FramePlace {
  session: DevToolsSession;
  frameId: string;
}

export interface WindowFramesOptions {
  watch: WatchFrameOptions;
  bridge: BridgePageOptions;
  onReport(report: FrameReport, place: FramePlace): void;
}

/**
 * All frames of one window, however deep: frames of other sites live in processes with sessions of their own, and wait
 * there until the scripts are in place.
 */
export class WindowFrames {
  readonly #contexts = new Map<DevToolsSession, FrameContext[]>();
  readonly #parents = new Map<DevToolsSession, DevToolsSession>();
  #chords: readonly string[] = [];
  #menuChords: readonly string[] = [];
  #media: string | undefined;

  constructor(
    private readonly pipe: DevToolsPipe,
    readonly main: DevToolsSession,
    readonly mainFrameId: string,
    private readonly options: WindowFramesOptions,
  ) {}

  async prepare(): Promise<void> {
    const bridge = scriptOf(installBridge, createCodec, this.options.bridge);
    await Promise.all([
      this.#prepareSession(this.main),
      this.main.send('Page.addScriptToEvaluateOnNewDocument', { source: bridge }),
    ]);
  }

  setChords(chords: readonly string[]) {
    this.#chords = chords;
    this.#pushChordsToAll();
  }

  /** Chords that only count when neither `setChords` nor the page wants them. */
  setMenuChords(chords: readonly string[]) {
    this.#menuChords = chords;
    this.#pushChordsToAll();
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

  /** Runs an expression in the shell's world of the page itself; fails when the page goes away meanwhile. */
  async evaluate(expression: string, { awaitPromise = false } = {}): Promise<unknown> {
    return (await this.#evaluate(expression, { awaitPromise, returnByValue: true })).value;
  }

  async #evaluate(
    expression: string,
    options: Pick<Protocol.Runtime.EvaluateRequest, 'awaitPromise' | 'returnByValue'>,
  ) {
    const context = this.#contexts.get(this.main)?.find(({ frameId }) => frameId === this.mainFrameId);
    if (!context) throw new Error('The window shows no page.');
    const { result, exceptionDetails } = await this.main.send('Runtime.evaluate', {
      ...options,
      expression,
      contextId: context.id,
      userGesture: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result;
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
    const contexts: FrameContext[] = [];
    this.#contexts.set(session, contexts);
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.name !== SHELL_WORLD) return;
      contexts.push({ id: context.id, frameId: (context.auxData as { frameId: string }).frameId });
      this.#pushChords(session, context.id);
    });
    const forget = (isGone: (context: FrameContext) => boolean) => {
      for (const context of contexts.filter(isGone)) contexts.splice(contexts.indexOf(context), 1);
    };
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      forget(({ id }) => id === executionContextId);
    });
    session.on('Runtime.executionContextsCleared', () => forget(() => true));
    session.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      const frameId = contexts.find(({ id }) => id === executionContextId)?.frameId ?? this.mainFrameId;
      this.options.onReport(JSON.parse(payload) as FrameReport, { session, frameId });
    });
    session.on('Target.attachedToTarget', ({ sessionId }) => void this.#attachFrame(session, sessionId));
    session.on('Target.detachedFromTarget', ({ sessionId }) => {
      const gone = this.pipe.session(sessionId);
      this.#contexts.delete(gone);
      this.#parents.delete(gone);
    });

    this.#pushColorScheme(session);
    // In a frame's session scripts can only be added once its page domain is on.
    await Promise.all([
      session.send('Page.enable'),
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name: 'reportToShell', executionContextName: SHELL_WORLD }),
      session.send('Page.addScriptToEvaluateOnNewDocument', {
        source: scriptOf(watchFrame, this.options.watch),
        worldName: SHELL_WORLD,
        runImmediately: true,
      }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: scriptOf(limitFrame) }),
      session.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: 'iframe' }, { exclude: true }],
      }),
    ]);
  }

  async #attachFrame(parent: DevToolsSession, sessionId: string) {
    const session = this.pipe.session(sessionId);
    this.#parents.set(session, parent);
    // A frame may be gone before it is prepared.
    await this.#prepareSession(session).catch(() => {});
    session.send('Runtime.runIfWaitingForDebugger').catch(() => {});
  }

  #pushChordsToAll() {
    for (const [session, contexts] of this.#contexts) {
      for (const { id } of contexts) this.#pushChords(session, id);
    }
  }

  #pushChords(session: DevToolsSession, contextId: number) {
    const expression = `frameHandle.setChords(${JSON.stringify(this.#chords)}, ${JSON.stringify(this.#menuChords)})`;
    session.send('Runtime.evaluate', { expression, contextId }).catch(() => {});
  }

  #pushColorScheme(session: DevToolsSession) {
    const features = [{ name: 'prefers-color-scheme', value: this.#media ?? '' }];
    session.send('Emulation.setEmulatedMedia', { features }).catch(() => {});
  }
}
