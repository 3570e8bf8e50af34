import type { FocusEntrySource, FocusExitReason, FocusLayer, FocusSession, FocusSource, ReadingTarget } from './types';

interface FocusHooks {
  openTakeover(session: FocusSession): Promise<void>;
  closeTakeover(): Promise<void>;
  /** The visit is over, and everybody knows. */
  onEnded(session: FocusSession, reason: FocusExitReason): void;
}

/** After these the pane stays where it is: it is gone, or somebody looks at another one. */
const LEFT_THE_PANE: readonly FocusExitReason[] = ['pane-closed', 'session-switched'];
/** After these the person goes on where they were. */
const BACK_TO_THE_PANE: readonly FocusExitReason[] = ['escape', 'exit-button', 'shortcut'];

/** Which panes of a window can be read, and the one visit that is open. */
export class FocusController {
  readonly #hooks: FocusHooks;
  readonly #sources = new Map<string, FocusSource>();
  readonly #listeners = new Set<() => void>();
  readonly #holds = new Map<number, number>();
  #session: FocusSession | null = null;
  #container: HTMLElement | null = null;
  #toastSlot: HTMLElement | null = null;
  #layer: FocusLayer | null = null;
  #nextId = 1;
  #exitReason: FocusExitReason | undefined;
  /** Where the reader stands. */
  #focused: ReadingTarget | undefined;
  /** What had the keyboard before the reader took it. */
  #keyboard: Element | null = null;

  constructor(hooks: FocusHooks) {
    this.#hooks = hooks;
  }

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  get session(): FocusSession | null {
    return this.#session;
  }

  /** Where the pane draws what is read. */
  get container(): HTMLElement | null {
    return this.#container;
  }

  /** Where toasts show while the reader covers the window. */
  get toastSlot(): HTMLElement | null {
    return this.#toastSlot;
  }

  /** Where menus show while the reader is open. */
  get layer(): FocusLayer | null {
    return this.#layer;
  }

  source(paneId: string): FocusSource | undefined {
    return this.#sources.get(paneId);
  }

  /** Answers what takes the source back. That ends a visit to its pane. */
  register(source: FocusSource): () => void {
    this.#sources.set(source.paneId, source);
    this.changed();
    return () => {
      if (this.#sources.get(source.paneId) !== source) return;
      this.#sources.delete(source.paneId);
      // A reader that stays open can be closed by hand.
      if (this.#session?.paneId === source.paneId) void this.exit('pane-closed').catch(() => {});
      this.changed();
    };
  }

  /** A source has something to read now, or nothing any more. */
  changed(): void {
    const toCall = [...this.#listeners];
    for (const listener of toCall) listener();
  }

  async enter(
    { workSessionId, paneId }: Pick<FocusSource, 'workSessionId' | 'paneId'>,
    target: ReadingTarget,
    source: FocusEntrySource,
  ): Promise<void> {
    const session = { id: this.#nextId++, workSessionId, paneId, target, source, startedAt: Date.now() };
    this.#session = session;
    this.#exitReason = undefined;
    this.#focused = undefined;
    this.#keyboard = document.activeElement;
    this.changed();
    try {
      await this.#hooks.openTakeover(session);
    } catch (error) {
      // No view will ever show this visit, so none would end it.
      if (this.#session === session) this.#forgetSession();
      throw error;
    }
  }

  /** The first reason of a visit counts. */
  async exit(reason: FocusExitReason): Promise<void> {
    const session = this.#session;
    if (!session) return;
    this.#exitReason ??= reason;
    await this.#hooks.closeTakeover();
    this.#endUnheld(session);
  }

  /** A view that failed has never held its visit. */
  takeoverClosed(): void {
    if (this.#session) this.#endUnheld(this.#session);
  }

  setContainer(element: HTMLElement | null): void {
    if (element === this.#container) return;
    this.#container = element;
    this.changed();
  }

  setLayer(layer: FocusLayer | null): void {
    if (layer === this.#layer) return;
    this.#layer = layer;
    this.changed();
  }

  setToastSlot(element: HTMLElement | null): void {
    if (element === this.#toastSlot) return;
    this.#toastSlot = element;
    this.changed();
  }

  /** The pane is scrolled there when the visit ends. */
  focusedBlock(target: ReadingTarget): void {
    this.#focused = target;
  }

  /** A view shows the visit, until it calls what is answered. */
  hold(sessionId: number): () => void {
    this.#holds.set(sessionId, (this.#holds.get(sessionId) ?? 0) + 1);
    let isHeld = true;
    return () => {
      if (!isHeld) return;
      isHeld = false;
      this.#holds.set(sessionId, (this.#holds.get(sessionId) ?? 1) - 1);
      // Later, because a view that is drawn anew takes another hold, and what it has to report comes first.
      queueMicrotask(() => {
        if (this.#holds.get(sessionId) !== 0) return;
        this.#holds.delete(sessionId);
        this.#end(sessionId);
      });
    };
  }

  #endUnheld({ id }: FocusSession): void {
    if (!this.#holds.has(id)) this.#end(id);
  }

  #end(sessionId: number): void {
    const session = this.#session;
    if (session?.id !== sessionId) return;
    const reason = this.#exitReason ?? 'other';
    const stoppedAt = this.#focused ?? session.target;
    this.#forgetSession();
    this.#hooks.onEnded(session, reason);
    if (LEFT_THE_PANE.includes(reason)) return;
    // By then the pane is laid out again, and can have the keyboard.
    requestAnimationFrame(() => {
      this.#sources.get(session.paneId)?.reveal(stoppedAt);
      const isBack = BACK_TO_THE_PANE.includes(reason);
      if (isBack && this.#keyboard instanceof HTMLElement) this.#keyboard.focus({ preventScroll: true });
    });
  }

  #forgetSession(): void {
    this.#session = null;
    this.#container = null;
    this.#exitReason = undefined;
    this.changed();
  }
}
