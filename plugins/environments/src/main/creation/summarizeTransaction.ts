/*
 * Turns the LINK and UNLINK lists of a conda transaction into a preview of its changes. Both lists
 * are parsed into specs and paired by package name, and the versions of a pair decide which list
 * of changes the package lands in. Entries that cannot be read are left out without an error, so a
 * transaction with no readable spec counts as nothing to do.
 */
import type { PackageChange, TransactionPreview } from '../../contracts';
import { compareCondaVersions } from './compareCondaVersions';

interface ParsedSpec {
  name: string;
  version: string;
  channel: string;
}

/** Reads `channel::name==version=build`, and leaves out what is something else. */
export function parseTransactionSpecs(entries: unknown): ParsedSpec[] {
  if (!Array.isArray(entries)) return [];
  return entries.flatMap((entry) => {
    // conda-forge::numpy==2.0=py_0 gives channel conda-forge, name numpy and version 2.0; without
    // a channel part the channel is empty.
    const [, channel = '', name, version] = /^(?:(.*?)::)?(.+?)==([^=]+)/.exec(String(entry)) ?? [];
    return name && version ? [{ name, version, channel }] : [];
  });
}

/** What a transaction does to an environment, from the packages that it puts in and takes out. */
export function summarizeTransaction(actions: { LINK?: unknown; UNLINK?: unknown } = {}): TransactionPreview {
  const byName = (entries: unknown) => new Map(parseTransactionSpecs(entries).map((spec) => [spec.name, spec]));
  const [linked, unlinked] = [byName(actions.LINK), byName(actions.UNLINK)];
  const changes = {
    upgraded: [] as PackageChange[],
    downgraded: [] as PackageChange[],
    added: [] as PackageChange[],
    removed: [] as PackageChange[],
    rebuilt: [] as PackageChange[],
  };
  for (const { name, version, channel } of linked.values()) {
    const fromVersion = unlinked.get(name)?.version ?? null;
    // The new version goes first, so a positive order is an upgrade: 1.26 to 2.0 is upgraded, the
    // reverse downgraded.
    const kind = fromVersion === null ? 'added' : kindOfChange(compareCondaVersions(version, fromVersion));
    changes[kind].push({ name, fromVersion, toVersion: version, channel });
  }
  for (const { name, version, channel } of unlinked.values()) {
    if (!linked.has(name)) changes.removed.push({ name, fromVersion: version, toVersion: null, channel });
  }
  return { ...changes, nothingToDo: Object.values(changes).every((list) => list.length === 0) };
}

function kindOfChange(order: number): 'upgraded' | 'downgraded' | 'rebuilt' {
  if (order === 0) return 'rebuilt';
  return order > 0 ? 'upgraded' : 'downgraded';
}
