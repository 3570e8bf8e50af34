import { isRecord, type KvStore } from '@vorn/kernel';
import { z } from 'zod';

export const TermsRecord = z.object({
  version: z.string().nullable(),
  /** Milliseconds since 1970. */
  acceptedAt: z.number().nullable(),
  /** A hash for each account that the acceptance was linked to. */
  linkedAccounts: z.array(z.string()),
  /** Earlier programs' records were looked at. */
  adoptedPredecessors: z.boolean().optional(),
});
export type TermsRecord = z.infer<typeof TermsRecord>;

export const NOT_ACCEPTED: TermsRecord = { version: null, acceptedAt: null, linkedAccounts: [] };

/** What an earlier program noted, or undefined when the text is no such note. */
export function parseTermsRecord(text: string | null): TermsRecord | undefined {
  let record: unknown;
  try {
    record = JSON.parse(text ?? '');
  } catch {
    return undefined;
  }
  if (!isRecord(record) || typeof record.version !== 'string' || typeof record.acceptedAt !== 'number')
    return undefined;
  const linked: unknown[] = Array.isArray(record.linkedAccounts) ? record.linkedAccounts : [];
  const linkedAccounts = linked.filter((account): account is string => typeof account === 'string');
  return { version: record.version, acceptedAt: record.acceptedAt, linkedAccounts };
}

/** The acceptance of the terms on this device. */
export class TermsAcceptanceStore {
  readonly #store: Pick<KvStore<TermsRecord>, 'snapshot' | 'set'>;
  readonly #now: () => number;

  constructor(store: Pick<KvStore<TermsRecord>, 'snapshot' | 'set'>, now: () => number) {
    this.#store = store;
    this.#now = now;
  }

  acceptedAt(version: string): number | null {
    const record = this.#store.snapshot();
    return record.version === version ? record.acceptedAt : null;
  }

  /** Answers whether that is new. */
  accept(version: string): boolean {
    if (this.acceptedAt(version) !== null) return false;
    this.#store.set({ version, acceptedAt: this.#now(), linkedAccounts: [] });
    return true;
  }

  /** Answers whether that is new. */
  link(accountHash: string): boolean {
    const { linkedAccounts } = this.#store.snapshot();
    if (linkedAccounts.includes(accountHash)) return false;
    this.#store.set({ linkedAccounts: [...linkedAccounts, accountHash] });
    return true;
  }

  /** Takes over the first usable record of earlier programs, once. */
  async adoptPredecessors(readers: readonly (() => Promise<string | null>)[]): Promise<void> {
    const { version, adoptedPredecessors } = this.#store.snapshot();
    if (adoptedPredecessors) return;
    let adopted: TermsRecord | undefined;
    for (const read of version === null ? readers : []) adopted ??= parseTermsRecord(await read());
    this.#store.set({ ...adopted, adoptedPredecessors: true });
  }
}
