/** What became of a change to something that belongs to the agent and may also be the user's. */
export type ConfigWriteOutcome =
  | { kind: 'written'; reason: 'created' | 'updated' }
  | { kind: 'removed'; reason: 'explicit' | 'endpoint-unavailable' }
  | {
      kind: 'skipped';
      reason: 'up-to-date' | 'nothing-to-remove' | 'entry-not-owned' | 'owned-by-other-source' | 'not-owned';
    }
  /** The reason is a sentence. */
  | { kind: 'skipped-error'; reason: string };

type SkipReason = Extract<ConfigWriteOutcome, { kind: 'skipped' }>['reason'];

export const skipped = (reason: SkipReason): ConfigWriteOutcome => ({ kind: 'skipped', reason });
export const refused = (reason: string): ConfigWriteOutcome => ({ kind: 'skipped-error', reason });
