import type { PermissionAction, PermissionRecord, PermissionReply, PermissionRule } from '@vorn/agent-client';
import type { EventHub } from '../events/EventHub';
import { createId } from '../ids';
import { OpenRequests } from './OpenRequests';
import { decide } from './rules';
import type { RuleSets } from './rules';

type PermissionQuery = Omit<PermissionRecord, 'id'> & {
  directory: string;
  ruleSets: RuleSets;
  /** What they are when the person has answered. */
  readRules: () => Promise<RuleSets>;
  /** The person decides, whatever the rules say and whatever was allowed before. */
  mustAsk?: boolean;
  /** General rules for commands do not suffice, only one that allows everything or this very command. */
  isSpecial?: boolean;
  /** It changes nothing: what "always" allows then holds for no changes. */
  onlyLooks?: boolean;
  /** The person has read this very request and allowed it. */
  isRead?: boolean;
  signal: AbortSignal;
};

type Granting = Pick<PermissionRecord, 'permission' | 'patterns' | 'always'>;
type Granted = PermissionRule & { onlyLooks: boolean };
type Reply = {
  reply: PermissionReply;
  message?: string;
  /** The person has read another request, and with it allowed this one. */
  isOfAnother?: boolean;
};

/** The tool must not run. */
class PermissionDeniedError extends Error {
  override readonly name = 'PermissionDeniedError';
}

/** What the model reads of a call that ended its turn. */
export const REJECTED = 'The user rejected permission to use this tool.';

/** The person said no. Without a word about what to do instead, the turn is over. */
export class PermissionRejectedError extends PermissionDeniedError {
  constructor(readonly hint: string | undefined) {
    super(hint ? `The user rejected this tool call and says: ${hint}` : REJECTED);
  }
}

function strictest(ruleSets: RuleSets, permission: string, pattern: string, isSpecial?: boolean): PermissionAction {
  const actions = ruleSets.map((rules) => decide(rules, permission, pattern, isSpecial));
  return (['deny', 'ask'] as const).find((strict) => actions.includes(strict)) ?? 'allow';
}

/** Decides by rules whether a tool may act, and asks the person where the rules say so. */
export class Permissions {
  readonly #events: EventHub;
  readonly #open = new OpenRequests<PermissionRecord, Reply>();
  /** What was allowed for good, for each folder, until the agent ends. */
  readonly #granted = new Map<string, Granted[]>();
  /** Those of the open requests that change nothing. */
  readonly #looks = new WeakSet<PermissionRecord>();

  constructor(events: EventHub) {
    this.#events = events;
  }

  /** Returns when the tool may act, else fails. True where the person has read this very request. */
  async require(query: PermissionQuery): Promise<boolean> {
    const { directory, ruleSets, readRules, mustAsk, isSpecial, onlyLooks = false, isRead, signal, ...request } = query;
    const { permission, patterns } = request;
    /** Answers what the person has to be asked about. */
    const judge = (rules: RuleSets) => {
      const actions = patterns.map((pattern) => strictest(rules, permission, pattern, isSpecial));
      if (actions.includes('deny')) {
        throw new PermissionDeniedError(`The rules do not allow ${permission}: ${patterns.join(', ')}`);
      }
      return patterns.filter((_pattern, index) => actions[index] === 'ask');
    };
    const asked = judge(ruleSets);
    if (isRead) return true;
    if (!mustAsk && this.#isGranted(directory, { ...request, patterns: asked }, onlyLooks)) return false;

    const record: PermissionRecord = { ...request, id: createId('per') };
    if (onlyLooks) this.#looks.add(record);
    const answer = this.#open.wait(record, directory, signal);
    this.#events.publish(directory, 'permission.asked', record);
    const {
      reply,
      message,
      isOfAnother = false,
    } = await answer.catch((reason: unknown) => {
      this.#announceReply(record, directory, 'reject');
      throw reason;
    });
    if (reply === 'reject') throw new PermissionRejectedError(message);
    // It may have been forbidden while the request stood there.
    judge(await readRules());
    return !isOfAnother;
  }

  /** Whether a tool may act with nobody there to be asked. */
  allows(directory: string, ruleSets: RuleSets, permission: string, pattern = '*'): boolean {
    const action = strictest(ruleSets, permission, pattern);
    const request = { permission, patterns: [pattern], always: [] };
    return action === 'allow' || (action === 'ask' && this.#isGranted(directory, request, true));
  }

  list(directory: string): PermissionRecord[] {
    return this.#open.list(directory);
  }

  reply(requestID: string, answer: Reply): void {
    const { record, directory } = this.#open.get(requestID);
    this.#settle(record, answer);
    if (answer.reply === 'always') {
      const granted = record.always.map((pattern) => ({
        permission: record.permission,
        pattern,
        action: 'allow' as const,
        onlyLooks: this.#looks.has(record),
      }));
      this.#granted.set(directory, [...(this.#granted.get(directory) ?? []), ...granted]);
      for (const other of this.#open.list(directory)) {
        // What cannot be allowed for good wants an answer of its own.
        if (other.always.length > 0 && this.#isGranted(directory, other, this.#looks.has(other)))
          this.#settle(other, { reply: 'always', isOfAnother: true });
      }
    }
    if (answer.reply === 'reject') {
      for (const other of this.#open.ofSession(record.sessionID)) this.#settle(other, answer);
    }
  }

  #settle(record: PermissionRecord, answer: Reply): void {
    const { directory, settle } = this.#open.get(record.id);
    settle(answer);
    this.#announceReply(record, directory, answer.reply);
  }

  #announceReply({ sessionID, id: requestID }: PermissionRecord, directory: string, reply: PermissionReply): void {
    this.#events.publish(directory, 'permission.replied', { sessionID, requestID, reply });
  }

  /** Whether all of this was allowed for good. */
  #isGranted(directory: string, { permission, patterns, always }: Granting, onlyLooks: boolean): boolean {
    if (patterns.length === 0) return true;
    const granted = (this.#granted.get(directory) ?? []).filter((rule) => onlyLooks || !rule.onlyLooks);
    // What a command does depends on the rest of its line, so that was allowed which "always" would allow now.
    if (permission === 'bash') {
      const names = granted.filter((rule) => rule.permission === permission).map((rule) => rule.pattern);
      return always.length > 0 && always.every((pattern) => names.includes(pattern));
    }
    // Without the default rule that allows everything, only what was granted counts.
    const nothing = { permission: '*', pattern: '*', action: 'ask' as const };
    return patterns.every((pattern) => decide([nothing, ...granted], permission, pattern) === 'allow');
  }
}
