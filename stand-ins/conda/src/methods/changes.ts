/*
 * Carries out the requests that make, alter, remove or copy an environment. Changes to packages go
 * one way: check the place, read what is installed if there is anything, settle what is wanted, by
 * the solver or by filtering, and hand both lists to `change`, which works out the difference,
 * applies it and remembers the place. Removing a whole environment and cloning work on the folders
 * directly. What a failed create or copy has written is deleted again by `undoNew`.
 */
import { cp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { BridgeParams, Transaction } from '@vorn/plugin-environments/bridge';
import { readChannels } from '../channels/condarc';
import { applyChange, type Change, changeBetween } from '../environments/applyChange';
import { type InstalledPackage, readInstalled } from '../environments/installed';
import { BASE, rememberPlace, requireEnvironment, requireFreePlace } from '../environments/places';
import { Refusal, RequestFailure } from '../failures';
import { distOf, type PackageRecord } from '../records';
import { parseSpec } from '../solver/parseSpec';
import { solve } from '../solver/solve';

/** What may end a change before its time. */
export interface Course {
  /**
   * `share` is a fraction, with 1 for the whole: the bridge compares it with 0.5 to end itself
   * halfway.
   */
  onLinked: (share: number) => void;
}

/**
 * The place is checked outside the undo. Were `requireFreePlace` covered by it too, a refusal
 * because the place is taken would delete what stands there.
 */
export async function createEnvironment(params: BridgeParams<'conda.create'>, course: Course): Promise<Transaction> {
  const prefix = await requireFreePlace(params);
  const specs = params.packages;
  const channels = specs.length > 0 ? await channelsFor(params) : [];
  return makeEnvironment(prefix, { specs, channels }, course).catch(undoNew(prefix));
}

/** Without any package there is nothing that a channel would be needed for. */
export async function makeEnvironment(
  prefix: string,
  { specs, channels }: { specs: readonly string[]; channels: readonly string[] },
  course: Course,
): Promise<Transaction> {
  // With no specs the plan is empty, yet it still goes through `change`, so the place is
  // remembered like that of any other environment.
  const wanted = specs.length > 0 ? await solve({ specs, channels, installed: [] }) : [];
  return change(prefix, { installed: [], wanted, specs, course });
}

/** What could not be finished leaves nothing that looks like an environment. */
export const undoNew = (prefix: string) => async (error: unknown) => {
  // `force` lets a folder that was never made pass, so the caller sees the first error and not one
  // about a missing path.
  await rm(prefix, { recursive: true, force: true });
  throw error;
};

export async function installPackages(params: BridgeParams<'conda.install'>, course: Course): Promise<Transaction> {
  const prefix = await requireEnvironment(params);
  const installed = await readInstalled(prefix);
  // No name is passed as `released`, unlike in `updatePackages`, so what is installed stays as it
  // is where it can.
  const wanted = await solve({ specs: params.packages, channels: await channelsFor(params), installed });
  return change(prefix, { installed, wanted, specs: params.packages, isTrial: 'dry_run' in params, course });
}

export async function updatePackages(params: BridgeParams<'conda.update'>, course: Course): Promise<Transaction> {
  const prefix = await requireEnvironment(params);
  const installed = await readInstalled(prefix);
  const specs = params.packages ?? [];
  // With `update_all` the names of all installed packages are released; otherwise a spec such as
  // `numpy>=2` releases `numpy`.
  const released = new Set(
    params.update_all ? installed.map(({ name }) => name) : specs.map((spec) => parseSpec(spec).name),
  );
  const python = installed.find(({ name }) => name === 'python');
  // An environment keeps its Python, as far as the second number, unless another is asked for.
  const keepsPython = python && !specs.some((spec) => parseSpec(spec).name === 'python');
  // Python 3.11.7 gives `python=3.11`, so another 3.11 may follow but not 3.13.0. The pin goes to
  // the solver alone: `change` gets the bare `specs`, so the pin does not pass for something that
  // was requested.
  const pinned = keepsPython ? [`python=${python.version.split('.').slice(0, 2).join('.')}`] : [];
  const channels = await channelsFor(params);
  const wanted = await solve({ specs: [...specs, ...pinned], channels, installed, released });
  return change(prefix, { installed, wanted, specs, isTrial: 'dry_run' in params, course });
}

/** Takes along what needs the packages, and what only came along with them. */
export async function removePackages(params: BridgeParams<'conda.remove'>, course: Course): Promise<Transaction> {
  const prefix = await requireEnvironment(params);
  if ('all' in params) return removeEnvironment(prefix);
  const installed = await readInstalled(prefix);
  const names = params.packages.map((spec) => parseSpec(spec).name);
  // One unknown name stops the whole request before anything is changed, and the message lists all
  // of them.
  const missing = names.filter((name) => !installed.some((record) => record.name === name));
  if (missing.length > 0) {
    const message = `The following packages are not available from the environment: ${missing.join(', ')}`;
    throw new RequestFailure(message, 'conda:package:not-found');
  }
  // Dependents have to go first: what they alone needed becomes an orphan once they have left. Up
  // to here nothing is written.
  const left = withoutOrphans(withoutDependents(installed, new Set(names)));
  return change(prefix, { installed, wanted: left, specs: [], course });
}

async function removeEnvironment(prefix: string): Promise<Transaction> {
  // The base folder holds the other environments too, so deleting it would take them along.
  if (prefix === BASE) throw new Refusal('protected', 'The base environment cannot be removed.');
  await rm(prefix, { recursive: true });
  return { success: true, prefix };
}

/**
 * Version limits are dropped, as the two filters below ask merely whether a package is there:
 * `python >=3.9` counts as `python`.
 */
const needsOf = ({ depends }: PackageRecord) => depends.map((spec) => parseSpec(spec).name);

/**
 * A round drops the packages in `removed` and hands on the names of those that needed them. Taking
 * out numpy breaks pandas, so the next round takes out pandas and looks for what needed that. It
 * ends when nothing is broken, at the latest when the list is empty.
 */
function withoutDependents(installed: InstalledPackage[], removed: Set<string>): InstalledPackage[] {
  const left = installed.filter((record) => !removed.has(record.name));
  const broken = left.filter((record) => needsOf(record).some((name) => removed.has(name)));
  return broken.length > 0 ? withoutDependents(left, new Set(broken.map(({ name }) => name))) : left;
}

/**
 * Keeps what was requested, what a listed package needs, and Python. A dropped package may have
 * been the last to need another, so it repeats until a round drops nothing: if a needs b and
 * neither was requested, the first round drops a and the second b.
 */
function withoutOrphans(installed: InstalledPackage[]): InstalledPackage[] {
  const needed = new Set(installed.flatMap(needsOf));
  const left = installed.filter(
    ({ name, requested_spec: spec }) => spec !== undefined || needed.has(name) || name === 'python',
  );
  return left.length < installed.length ? withoutOrphans(left) : left;
}

/** Copies all there is, also what pip put there. */
export async function cloneEnvironment(params: BridgeParams<'conda.clone'>) {
  const source = await requireEnvironment(params);
  const target =
    'destinationPrefix' in params ? { prefix: params.destinationPrefix } : { name: params.destinationName };
  const prefix = await requireFreePlace(target);
  // The base holds the other environments and the settings too.
  const parts = source === BASE ? ['bin', 'conda-meta', 'lib', 'pyvenv.cfg'] : await readdir(source);
  // Copying and renaming form one step, so that a failure in either removes the unfinished copy.
  const copy = async () => {
    // `verbatimSymlinks` keeps a relative link as it is written; resolved, it would point back
    // into the source.
    for (const part of parts)
      await cp(join(source, part), join(prefix, part), { recursive: true, verbatimSymlinks: true });
    await renamePrograms(source, prefix);
  };
  await copy().catch(undoNew(prefix));
  await rememberPlace(prefix);
  return { success: true, dstPrefix: prefix };
}

/** Python programs begin with the path of their Python. */
async function renamePrograms(source: string, prefix: string): Promise<void> {
  const folder = join(prefix, 'bin');
  for (const entry of await readdir(folder, { withFileTypes: true }).catch(() => [])) {
    // Links are passed over: writing through one could change a file outside the new environment.
    if (!entry.isFile()) continue;
    // `latin1` turns each byte into one character and back, so reading a binary program this way
    // does no harm.
    const text = await readFile(join(folder, entry.name), 'latin1');
    // The closing slash keeps `/envs/a` from matching a program of `/envs/ab`.
    const first = `#!${source}/`;
    if (text.startsWith(first))
      await writeFile(join(folder, entry.name), `#!${prefix}/${text.slice(first.length)}`, 'latin1');
  }
}

/**
 * An empty list counts as none given and falls back to the configured channels.
 */
export const channelsFor = async ({ channels }: { channels?: readonly string[] }): Promise<readonly string[]> =>
  channels?.length ? channels : readChannels();

interface Plan {
  installed: readonly InstalledPackage[];
  wanted: readonly PackageRecord[];
  specs: readonly string[];
  isTrial?: boolean;
  course: Course;
}

async function change(prefix: string, { installed, wanted, specs, isTrial, course }: Plan): Promise<Transaction> {
  const planned: Change = changeBetween(installed, wanted);
  // Worked out before the trial is told apart, so a trial answers with the same actions as the
  // real change.
  const actions = { LINK: planned.link.map(distOf), UNLINK: planned.unlink.map(distOf) };
  if (!isTrial) {
    // Keyed by the name in small letters, so `Numpy>=2` stands under `numpy`; of two specs for one
    // name the last stays. A removal passes no specs and leaves the map empty.
    const requested = new Map(specs.map((spec) => [parseSpec(spec).name, spec]));
    await applyChange(prefix, planned, requested, course.onLinked);
    await rememberPlace(prefix);
  }
  return { success: true, prefix, actions };
}
