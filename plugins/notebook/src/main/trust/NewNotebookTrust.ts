/*
 * Watches the runtime state of the tracked notebooks and approves their package lists without a
 * question while the setting is on. NewNotebookTrust keeps the set of tracked ids apart from the
 * map of running watches, so that turning the setting off ends the watches yet still knows which
 * to start when it is turned on again. Each TrustWatch opens one session, waits until changes have
 * settled, checks the packages and approves them by fingerprint, then restarts the kernel or syncs
 * the environment. A suspicious name or a refused fingerprint leaves the notebook as it is.
 */
import { logFailure, type Logger, messageOf } from '@vorn/kernel';
import type { NotebookSession } from '@vorn/notebook-client';

/**
 * Milliseconds without a change before a check. Each change starts the wait anew: changes at 0,
 * 100 and 200 lead to one check at 450.
 */
const SETTLE_MS = 250;

type TrustSession = Pick<
  NotebookSession,
  | 'runtimeState$'
  | 'getDependencyStatus'
  | 'approveTrust'
  | 'getRuntimeStatus'
  | 'restartKernel'
  | 'syncEnvironment'
  | 'close'
>;

export interface NewNotebookTrustOptions {
  openNotebook(notebookId: string): Promise<TrustSession>;
  isEnabled(): boolean;
  /** Whether a package has a name that is almost that of a well-known one. */
  isSuspicious(spec: string): boolean;
  logger: Pick<Logger, 'warn'>;
}

/** Approves the packages of new notebooks, for a person who wants no question about them. */
export class NewNotebookTrust {
  readonly #options: NewNotebookTrustOptions;
  /**
   * Kept whatever the setting is; refresh() starts watches from this set.
   */
  readonly #tracked = new Set<string>();
  readonly #watches = new Map<string, TrustWatch>();

  constructor(options: NewNotebookTrustOptions) {
    this.#options = options;
  }

  track(notebookId: string): void {
    this.#tracked.add(notebookId);
    this.#watch(notebookId);
  }

  /**
   * The id goes before the watch is stopped, so a refresh() in the meantime cannot start it again.
   */
  async untrack(notebookId: string): Promise<void> {
    this.#tracked.delete(notebookId);
    await this.#stop(notebookId);
  }

  /** The person has changed the setting. */
  refresh(): void {
    if (this.#options.isEnabled()) for (const notebookId of this.#tracked) this.#watch(notebookId);
    else for (const notebookId of this.#watches.keys()) void this.#stop(notebookId);
  }

  async dispose(): Promise<void> {
    this.#tracked.clear();
    await Promise.all([...this.#watches.keys()].map((notebookId) => this.#stop(notebookId)));
  }

  #watch(notebookId: string): void {
    // Both track() and refresh() may ask for a notebook that is watched already; there is at most
    // one watch in the map for each id.
    if (!this.#options.isEnabled() || this.#watches.has(notebookId)) return;
    const watch = new TrustWatch(this.#options);
    // Entered before the session is open, so that #stop finds the watch even while openNotebook is
    // still pending.
    this.#watches.set(notebookId, watch);
    watch.open(notebookId).catch((error: unknown) => {
      // By the time opening fails, the notebook may have been stopped and watched anew. Only the
      // entry of this very watch is removed, and with it gone a later track() or refresh() can try
      // again.
      if (this.#watches.get(notebookId) === watch) this.#watches.delete(notebookId);
      this.#options.logger.warn(`Could not watch notebook trust: ${messageOf(error)}`);
    });
  }

  async #stop(notebookId: string): Promise<void> {
    const watch = this.#watches.get(notebookId);
    // Removed before the wait for close(), so a new watch of the same notebook need not wait for
    // the old one to end.
    this.#watches.delete(notebookId);
    await watch?.close();
  }
}

class TrustWatch {
  readonly #options: NewNotebookTrustOptions;
  #session: TrustSession | undefined;
  #unsubscribe: () => void = () => {};
  #timer: NodeJS.Timeout | undefined;
  #isClosed = false;
  #isEvaluating = false;
  #isPending = false;
  /** The packages that could not be approved. They are not tried again. */
  #failedFingerprint: string | undefined;

  constructor(options: NewNotebookTrustOptions) {
    this.#options = options;
  }

  async open(notebookId: string): Promise<void> {
    const session = await this.#options.openNotebook(notebookId);
    // close() may have run while the session was being opened and found none to close, so the late
    // session is closed here.
    if (this.#isClosed) return session.close();
    this.#session = session;
    const subscription = session.runtimeState$.subscribe(
      () => this.#schedule(),
      (error) => this.#options.logger.warn(`Notebook trust watch ended: ${messageOf(error)}`),
    );
    this.#unsubscribe = () => subscription.unsubscribe();
    // The packages may be waiting already, with no further change to come, so one check is planned
    // without one.
    this.#schedule();
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    clearTimeout(this.#timer);
    this.#unsubscribe();
    // What has ended by itself is closed, too.
    await this.#session?.close().catch(() => {});
  }

  #schedule(): void {
    if (this.#isClosed) return;
    clearTimeout(this.#timer);
    // unref() keeps a waiting check from holding the process open.
    this.#timer = setTimeout(() => void this.#evaluate(), SETTLE_MS).unref();
  }

  async #evaluate(): Promise<void> {
    const session = this.#session;
    // Asked again after the wait, since the setting may have been turned off since the check was
    // planned.
    if (this.#isClosed || !session || !this.#options.isEnabled()) return;
    // A change during a check only leaves a mark. However many there are, one more check is
    // planned when the running one ends, so two approvals of one session never overlap.
    if (this.#isEvaluating) {
      this.#isPending = true;
      return;
    }
    this.#isEvaluating = true;
    try {
      await this.#approve(session);
    } catch (error) {
      // Nobody waits for the answer of a notebook that was closed meanwhile.
      if (!this.#isClosed) this.#options.logger.warn(`Notebook trust check failed: ${messageOf(error)}`);
    }
    this.#isEvaluating = false;
    if (!this.#isPending) return;
    this.#isPending = false;
    this.#schedule();
  }

  async #approve(session: TrustSession): Promise<void> {
    const { trust, fingerprint, uv, conda, pixi } = await session.getDependencyStatus();
    // Nothing to do unless approval is needed or the status is 'untrusted'; either of the two is
    // enough to go on.
    if (!trust.needsApproval && trust.status !== 'untrusted') return;
    // An empty or absent fingerprint cannot be recognised again, so it never counts as the one
    // that failed.
    if (fingerprint && fingerprint === this.#failedFingerprint) return;
    // A group that is absent adds nothing. The PyPI packages of pixi stand in a list of their own
    // and are joined in below. One suspicious name in any of them stops the approval of the whole
    // list.
    const specs = [uv, conda, pixi].flatMap((group) => group?.dependencies ?? []);
    if ([...specs, ...(pixi?.pypiDependencies ?? [])].some((spec) => this.#options.isSuspicious(spec))) return;
    try {
      // The list may have changed since it was checked: the runtime refuses another one.
      await session.approveTrust(fingerprint);
    } catch (error) {
      // Holds only the latest refused list. A list with another fingerprint is tried as usual.
      this.#failedFingerprint = fingerprint;
      this.#options.logger.warn(`Automatic notebook trust approval failed: ${messageOf(error)}`);
      return;
    }
    // Read after the approval, as it decides the next step: a kernel that was held back for trust
    // is restarted, one that runs gets the packages through a sync, and in any other state nothing
    // more is done.
    const { lifecycle } = await session.getRuntimeStatus();
    if (lifecycle === 'AwaitingTrust') await session.restartKernel();
    else if (lifecycle === 'Running')
      await session
        .syncEnvironment()
        .catch(logFailure(this.#options, 'Could not install the packages of a new notebook'));
  }
}
