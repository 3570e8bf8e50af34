/*
 * Prepares packages that a policy blocked for display: one function drops repeated entries and
 * keys the rest, the other words the sentence on who blocked them.
 */
import type { BlockedPackage } from '../../contracts';

/** Each blocked package once, with a key of its own. */
export function dedupeBlockedEntries(entries: readonly BlockedPackage[]): { key: string; entry: BlockedPackage }[] {
  const byKey = new Map<string, BlockedPackage>();
  for (const entry of entries) {
    const { package: name, version, channel, org, policy, policyId, reason } = entry;
    // An array keeps neighbouring fields apart, and undefined turns into null, so a missing
    // version and a null one give the same key.
    const key = JSON.stringify([name, version, channel, org, policy, policyId, reason]);
    if (!byKey.has(key)) byKey.set(key, entry);
  }
  return Array.from(byKey, ([key, entry]) => ({ key, entry }));
}

export function blockedByText({ policy, org }: Pick<BlockedPackage, 'policy' | 'org'>): string {
  const place = org ? ` in ${org}` : '';
  return policy ? `Blocked by the policy “${policy}”${place}` : `Blocked by a package policy${place}`;
}
