/*
 * Works out which packages an environment holds once a list of specs is fulfilled, by putting
 * records from channels before a solver. solve parses the specs and opens the channels, then
 * requireCandidates tries each spec by itself, so that a package which is absent or held back is
 * refused by name. Only after that are specs and installed packages solved together. When the
 * joint solve fails, the solver's message becomes a Refusal, with a note if blocked records would
 * have made it succeed.
 */
import { type BlockedRecord, type Channel, openChannels } from '../channels/channels';
import { Refusal } from '../failures';
import type { PackageRecord } from '../records';
import { askSolver, SolverError } from './askSolver';
import { invalidSpec, parseSpec, type Spec } from './parseSpec';

interface Request {
  specs: readonly string[];
  /** The first has the highest priority. */
  channels: readonly string[];
  installed: readonly PackageRecord[];
  /** Those of the installed packages that need not stay as they are. */
  released?: ReadonlySet<string>;
}

/** All that stands in an environment once it also fulfils the specs. */
export async function solve({ specs, channels: names, installed, released }: Request): Promise<PackageRecord[]> {
  const wanted = specs.map(parseSpec);
  const channels = await openChannels(names);
  const own = new Map<Spec, Channel>();
  // The key is the parsed object, not its name, so lookups in this map need the very objects from
  // wanted.
  for (const spec of wanted) if (spec.channel) own.set(spec, (await openChannels([spec.channel]))[0]!);
  await requireCandidates(wanted, (spec) => (own.has(spec) ? [own.get(spec)!] : channels));

  // The solver does not know channels in specs: such a package is only to be had from its own.
  const elsewhere = new Set([...own.keys()].map(({ name }) => name));
  // For a spec of package a with channel X, this gives X holding only its records of a, while the
  // general channels lose theirs, so a can come from X alone.
  const repositories = (withBlocked: boolean) => {
    const recordsOf = ({ records, blocked }: Channel) =>
      withBlocked ? [...records, ...blocked.map(({ record }) => record)] : records;
    return [
      ...Array.from(own, ([{ name }, channel]) => ({
        name: channel.name,
        records: recordsOf(channel).filter((record) => record.name === name),
      })),
      ...channels.map((channel) => ({
        name: channel.name,
        records: recordsOf(channel).filter((record) => !elsewhere.has(record.name)),
      })),
    ];
  };
  const named = new Set(wanted.map(({ name }) => name));
  // Installed packages are asked for by bare name, so they stay present but may change version.
  // With a and b installed and a spec "a>=2", the solver gets "a>=2" and "b".
  const question = {
    specs: [...wanted.map(({ text }) => text), ...installed.flatMap(({ name }) => (named.has(name) ? [] : [name]))],
    installed: installed.filter(({ name }) => !elsewhere.has(name) && !released?.has(name)),
  };
  try {
    return await askSolver({ ...question, repositories: repositories(false) });
  } catch (error) {
    if (!(error instanceof SolverError)) throw error;
    const isGoverned = [...channels, ...own.values()].some(({ blocked }) => blocked.length > 0);
    // Either outcome becomes a boolean, so a failure here cannot take the place of the first
    // error.
    const wouldFit = async () =>
      askSolver({ ...question, repositories: repositories(true) }).then(
        () => true,
        () => false,
      );
    const details = isGoverned && (await wouldFit()) ? { policy_note: true } : {};
    throw new Refusal('unsatisfiable', error.message, details);
  }
}

/** Refuses a request for packages that are not there, or that a policy keeps back. */
async function requireCandidates(specs: readonly Spec[], channelsOf: (spec: Spec) => Channel[]): Promise<void> {
  const blocks: BlockedRecord['block'][] = [];
  const missing: Spec[] = [];
  for (const spec of specs) {
    const channels = channelsOf(spec);
    if (
      await newestFitting(
        spec,
        channels.flatMap(({ records }) => records),
      )
    )
      continue;
    const blocked = channels.flatMap((channel) => channel.blocked);
    const record = await newestFitting(
      spec,
      blocked.map((entry) => entry.record),
    );
    // This compares identity, so newestFitting must hand back the record it was given and not its
    // copy. An undefined record matches nothing and counts as missing.
    const entry = blocked.find((candidate) => candidate.record === record);
    if (entry) blocks.push(entry.block);
    else missing.push(spec);
  }
  // Blocks go first: if some packages are blocked and others missing, the refusal speaks of the
  // blocked ones alone.
  if (blocks.length > 0) {
    const names = blocks.map(({ package: name, version }) => `${name} ${version}`);
    const summary = `Blocked by your organization's package policy: ${names.join(', ')}.`;
    const reasons = blocks.map(({ policy, org, reason }, index) =>
      [`${names[index]}: "${policy}" of ${org}.`, ...(reason === null ? [] : [reason])].join(' '),
    );
    throw new Refusal('blocked_by_policy', [summary, '', ...reasons].join('\n'), { blocked: blocks });
  }
  if (missing.length > 0) {
    const names = missing.map(({ text }) => `  - ${text}`);
    const searched = new Set(missing.flatMap(channelsOf).map(({ name }) => `  - ${name}`));
    const lines = ['The following packages are not available from the channels:', ...names, 'Channels:', ...searched];
    throw new Refusal('package_not_found', lines.join('\n'));
  }
}

async function newestFitting({ name, text }: Spec, records: readonly PackageRecord[]) {
  // Without dependencies a record is judged by the spec alone; the untouched original travels
  // along in record.
  const alone = records.filter((record) => record.name === name).map((record) => ({ ...record, depends: [], record }));
  try {
    const [found] = (await askSolver({
      specs: [text],
      repositories: [{ name: 'candidates', records: alone }],
    })) as typeof alone;
    return found?.record;
  } catch (error) {
    // "Cannot solve" means that no record fits, which is an ordinary answer; another solver error
    // is blamed on the spec.
    if (error instanceof SolverError && !error.message.startsWith('Cannot solve'))
      throw invalidSpec(text, error.message);
    return undefined;
  }
}
