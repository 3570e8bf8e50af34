/*
 * Holds at most one telemetry registration with the daemon and brings it in line with the flag,
 * the consent and the set of active notebooks. The public methods change that state at once and
 * then hand a step to the queue, which opens, permits or closes the registration. A generation
 * number ties each step to the moment it was asked for, so that a step overtaken by a withdrawal
 * ends without granting anything.
 */
import { createQueue } from '@vorn/kernel';
import type { TelemetryRegistration } from '@vorn/notebook-client';

/**
 * A registration is opened without permission; only updatePermission(true) in #apply grants it,
 * after one more check that it is still wanted.
 */
const REQUEST = { hostId: 'vorn-zudovuz', source: 'app', allowed: false };

export interface TelemetryRegistrationOptions {
  socketPath: string;
  openRegistration(
    request: typeof REQUEST & { socketPath: string },
  ): Promise<TelemetryRegistration | undefined> | undefined;
  readFeatureFlag(): unknown;
}

/**
 * `closing` holds the first call of close(), so #invalidate and a queued step that both end the
 * same registration wait for one and the same promise.
 */
interface OpenRegistration {
  registration: TelemetryRegistration;
  generation: number;
  closing?: Promise<void>;
}

/**
 * Permits the daemon telemetry of its own, only while the flag is on, the person allows data collection and a notebook
 * is connected. Each change that ends the permission begins a new generation, so that no late answer brings it back.
 */
export class NotebookTelemetryRegistration {
  readonly #options: TelemetryRegistrationOptions;
  readonly #activeNotebooks = new Set<string>();
  #isAllowed = false;
  #isFlagOn = false;
  #isDisposed = false;
  #generation = 0;
  #flagRead = 0;
  #open: OpenRegistration | undefined;
  #lastFailure: { error: unknown } | undefined;
  readonly #inTurn = createQueue();

  constructor(options: TelemetryRegistrationOptions) {
    this.#options = options;
  }

  setAllowed(value: unknown): Promise<void> {
    this.#isAllowed = value === true;
    if (!this.#isAllowed) this.#invalidate();
    return this.#reconcile();
  }

  setNotebookActive(notebookId: string, isActive: boolean): Promise<void> {
    if (isActive && !this.#isDisposed) this.#activeNotebooks.add(notebookId);
    else this.#activeNotebooks.delete(notebookId);
    if (this.#activeNotebooks.size === 0) this.#invalidate();
    return this.#reconcile();
  }

  /** Until the flag has been read anew it counts as off. */
  async refreshFeatureFlag(): Promise<void> {
    if (this.#isDisposed) return;
    // Numbers the reads: if a second refresh or dispose() comes before the answer, the numbers
    // differ and the older answer is dropped.
    const read = ++this.#flagRead;
    this.#isFlagOn = false;
    this.#invalidate();
    // The closing is begun before the flag is read. The async wrapper turns an error thrown by
    // readFeatureFlag into a rejection like that of a promise.
    const [, value] = await Promise.all([this.#reconcile(), (async () => this.#options.readFeatureFlag())()]);
    if (this.#isDisposed || read !== this.#flagRead) return;
    this.#isFlagOn = value === true;
    await this.#reconcile();
  }

  dispose(): Promise<void> {
    this.#isDisposed = true;
    this.#activeNotebooks.clear();
    this.#flagRead++;
    this.#invalidate();
    return this.#reconcile();
  }

  get #isWanted(): boolean {
    return !this.#isDisposed && this.#isFlagOn && this.#isAllowed && this.#activeNotebooks.size > 0;
  }

  #invalidate(): void {
    this.#generation++;
    // Closing begins here, without waiting for the queue; #open itself is cleared by the queued
    // step.
    if (this.#open) void this.#close(this.#open);
  }

  #close(open: OpenRegistration): Promise<void> {
    // It ends with its connection in any case.
    open.closing ??= open.registration.close().catch(() => {});
    return open.closing;
  }

  #reconcile(): Promise<void> {
    // Taken when the step is asked for and not when it runs. A step asked for in generation 3 that
    // runs in generation 4 can still close, but no longer grant.
    const generation = this.#generation;
    const failureBefore = this.#lastFailure;
    return this.#inTurn(async () => {
      // Steps that were waiting when an earlier one failed reject with the same error instead of
      // each trying again. A call made after the failure already sees it as `failureBefore` and
      // does try.
      if (this.#lastFailure && this.#lastFailure !== failureBefore) throw this.#lastFailure.error;
      try {
        await this.#apply(generation);
      } catch (error) {
        this.#generation++;
        this.#lastFailure = { error };
        throw error;
      }
    });
  }

  async #apply(generation: number): Promise<void> {
    const isCurrent = () => generation === this.#generation && this.#isWanted;
    const drop = async () => {
      const open = this.#open;
      if (open) await this.#close(open);
      this.#open = undefined;
    };
    // One of an older generation is not used again, even if telemetry is wanted once more.
    if (this.#open && (this.#open.generation !== generation || !this.#isWanted)) await drop();
    if (!isCurrent()) return;
    if (!this.#open) {
      const registration = await this.#options.openRegistration({ ...REQUEST, socketPath: this.#options.socketPath });
      if (!registration) return;
      this.#open = { registration, generation };
    }
    // Opening takes time, and the permission may have ended meanwhile. The check is repeated after
    // each wait for the same reason.
    if (!isCurrent()) return drop();
    try {
      // Also reached when nothing new was opened: a second active notebook keeps the generation,
      // and the permission is simply given again.
      await this.#open.registration.updatePermission(true);
    } catch (error) {
      await drop();
      // An update that fails because the registration was closed under it is expected. Only a
      // failure while telemetry is still wanted is reported.
      if (isCurrent()) throw error;
      return;
    }
    if (!isCurrent()) await drop();
  }
}
