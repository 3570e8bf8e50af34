import type { ChatRecord } from '@vorn/plugin-core/contracts';
import { AUTO_ANSWER_REVEAL_MS } from '@vorn/plugin-work-sessions/contracts';
import type { autoApproveMode } from '../../contracts';

type AnswerPolicy = ReturnType<typeof autoApproveMode>;

interface HeldPanePermissionsOptions {
  autoAnswerPolicy: () => AnswerPolicy;
  /** The requests that are being answered for the person now. */
  autoApproveHolding: () => readonly string[];
  willAutoAnswer(chatId: string, permissionId: string): Promise<boolean>;
  /** A request counts from now on. */
  onChange: () => void;
}

/** Tells which pending permission requests need nobody's attention yet, because they will be answered by themselves. */
class HeldPanePermissions {
  readonly #options: HeldPanePermissionsOptions;
  /** Those that may yet be answered, each until its timer ends. */
  readonly #waiting = new Map<string, NodeJS.Timeout>();
  readonly #revealed = new Set<string>();
  /** Those that were being answered when last looked at. */
  readonly #held = new Set<string>();
  #lastPolicy: AnswerPolicy = 'off';
  #isDisposed = false;

  constructor(options: HeldPanePermissionsOptions) {
    this.#options = options;
  }

  /** The requests of these chats that do not count now. */
  sync(chats: readonly ChatRecord[]): ReadonlySet<string> {
    if (this.#isDisposed) return new Set();
    const pending = new Map(
      chats.flatMap((chat) => chat.activity.pendingPermissionIds.map((id) => [id, chat.id] as const)),
    );
    this.#forgetResolved(pending);
    const holding = new Set(this.#options.autoApproveHolding());
    this.#followHolding(pending, holding);
    this.#followPolicy(holding);
    for (const [id, chatId] of pending) {
      if (!holding.has(id) && !this.#revealed.has(id) && !this.#waiting.has(id)) this.#judge(id, chatId);
    }
    return new Set([...this.#waiting.keys(), ...[...pending.keys()].filter((id) => holding.has(id))]);
  }

  dispose(): void {
    this.#isDisposed = true;
    for (const id of this.#waiting.keys()) this.#stopWaiting(id);
  }

  #forgetResolved(pending: ReadonlyMap<string, string>): void {
    for (const id of this.#waiting.keys()) if (!pending.has(id)) this.#stopWaiting(id);
    for (const ids of [this.#revealed, this.#held]) for (const id of ids) if (!pending.has(id)) ids.delete(id);
  }

  /** A request that is let go while it is still pending could not be answered: it counts at once. */
  #followHolding(pending: ReadonlyMap<string, string>, holding: ReadonlySet<string>): void {
    for (const id of this.#held) {
      if (holding.has(id)) continue;
      this.#held.delete(id);
      this.#stopWaiting(id);
      this.#revealed.add(id);
    }
    for (const id of pending.keys()) {
      if (!holding.has(id)) continue;
      this.#held.add(id);
      this.#revealed.delete(id);
    }
  }

  #followPolicy(holding: ReadonlySet<string>): void {
    const policy = this.#options.autoAnswerPolicy();
    const isNarrower = this.#lastPolicy === 'auto' && policy === 'sign-in-only';
    this.#lastPolicy = policy;
    if (policy !== 'off' && !isNarrower) return;
    for (const id of this.#waiting.keys()) {
      if (holding.has(id)) continue;
      this.#stopWaiting(id);
      if (policy === 'off') this.#revealed.add(id);
    }
  }

  #judge(id: string, chatId: string): void {
    if (this.#lastPolicy === 'off') {
      this.#revealed.add(id);
      return;
    }
    const timer = setTimeout(() => this.#reveal(id, timer), AUTO_ANSWER_REVEAL_MS);
    this.#waiting.set(id, timer);
    this.#options.willAutoAnswer(chatId, id).then(
      (willAnswer) => {
        if (!willAnswer) this.#reveal(id, timer);
      },
      () => this.#reveal(id, timer),
    );
  }

  /** The timer tells whether the request still waits for the same judgement. */
  #reveal(id: string, timer: NodeJS.Timeout): void {
    if (this.#isDisposed || this.#waiting.get(id) !== timer) return;
    this.#stopWaiting(id);
    this.#revealed.add(id);
    this.#options.onChange();
  }

  #stopWaiting(id: string): void {
    clearTimeout(this.#waiting.get(id));
    this.#waiting.delete(id);
  }
}

export const createHeldPanePermissions = (options: HeldPanePermissionsOptions): HeldPanePermissions =>
  new HeldPanePermissions(options);
