/*
 * Answers the requests that ask about environments, channels and packages, and the two that edit
 * the list of channels. Nothing is kept here between calls: what an answer needs is read anew
 * through the helpers for places, installed packages and channels. The two that edit read the
 * list, change a copy and write it back whole.
 */
import type { BridgeParams, BridgeResult } from '@vorn/plugin-environments/bridge';
import { type Channel, openChannels } from '../channels/channels';
import { CONDARC, readChannels, writeChannels } from '../channels/condarc';
import { readInstalled, readPipPackages } from '../environments/installed';
import { BASE, ENVS, listEnvironments, requireEnvironment } from '../environments/places';
import { RequestFailure } from '../failures';
import { channelsFor } from './changes';

export async function readInfo(): Promise<BridgeResult<'conda.info'>> {
  const environments = await listEnvironments();
  return { envs: environments.map(({ prefix }) => prefix), envs_dirs: [ENVS], channels: await readChannels() };
}

export const describeEnvironments = async () => ({ environments: await listEnvironments() });

export const findDistributions = () => ({ distributions: [{ prefix: BASE, details: { priority: 100 } }] });

export async function listPackages(params: BridgeParams<'conda.list'>): Promise<BridgeResult<'conda.list'>> {
  const prefix = await requireEnvironment(params);
  const installed = await readInstalled(prefix);
  const fromPip = await readPipPackages(prefix);
  // Conda still has its note of a package that pip replaced with another version.
  const replaced = new Set(fromPip.map(({ name }) => plainName(name)));
  // Both sides go through `plainName`, so pip's `Flask_SQLAlchemy` hides conda's
  // `flask-sqlalchemy` and the package is listed once.
  const fromConda = installed.filter(({ name }) => !replaced.has(plainName(name)));
  return {
    packages: [
      ...fromConda.map(({ name, version, build, channel }) => ({ name, version, build_string: build, channel })),
      ...fromPip.map((found) => ({ ...found, build_string: 'pypi_0', channel: 'pypi' })),
    ].sort((a, b) => (a.name < b.name ? -1 : 1)),
  };
}

/** Pip writes a name as its author does, conda in small letters. */
const plainName = (name: string) => name.toLowerCase().replace(/[-_.]+/g, '-');

export const listChannels = async () => ({ channels: (await readChannels()).map((name) => ({ name })) });

export async function addChannel({ channel, position }: BridgeParams<'conda_tools.add_channel'>) {
  // Taking the channel out first turns adding a known one into a move.
  const others = (await readChannels()).filter((name) => name !== channel);
  // `position` counts from 1 in the list without the channel: adding c at 1 turns a, b, c into c,
  // a, b. Without a position the index is Infinity, which `toSpliced` cuts down to the end of the
  // list.
  await writeChannels(others.toSpliced((position ?? Infinity) - 1, 0, channel));
  return { success: true };
}

export async function removeChannel({ channel }: BridgeParams<'conda_tools.remove_channel'>) {
  const channels = await readChannels();
  if (!channels.includes(channel)) throw new RequestFailure(`The channel ${channel} was not found in ${CONDARC}.`);
  await writeChannels(channels.filter((name) => name !== channel));
  return { success: true };
}

/** What conda makes of a channel's text, whether there is such a channel or not. */
export async function resolveChannel({
  channel,
}: BridgeParams<'conda_tools.resolve_channel'>): Promise<BridgeResult<'conda_tools.resolve_channel'>> {
  // A scheme with `://`, a leading `/` or `~`, and `./` or `../` make an address. Anything else
  // has to read like `conda-forge/label/dev`, so `a b` and `a//b` are refused.
  const isAddress = /^(?:[a-z][a-z\d+.-]*:\/\/|\/|~|\.\.?\/)/i.test(channel);
  if (!isAddress && !/^[\w.-]+(?:\/[\w.-]+)*$/.test(channel)) {
    throw new RequestFailure(`Not a channel: '${channel}'`, 'conda:validation');
  }
  const shown = withoutSecrets(channel);
  // Compared by the text as given, since the shortened one would not match an entry that holds a
  // token or a password.
  const configured = (await readChannels()).includes(channel);
  return {
    channel: shown,
    name: isAddress ? (shown.replace(/\/+$/, '').split('/').at(-1) ?? shown) : shown,
    is_multichannel: false,
    base_urls: [isAddress ? shown : `https://channels.example/${shown}`],
    configured,
    configured_by: configured ? [shown] : [],
  };
}

/**
 * The first step masks the part of the path after `/t/`, the second drops what stands between
 * `://` and `@`, so `me:word@host` becomes `host`. The second stops at a slash, so an `@` further
 * along the path stays.
 */
const withoutSecrets = (channel: string) =>
  channel.replace(/\/t\/[^/]+/g, '/t/<TOKEN>').replace(/(:\/\/)[^/@]*@/, '$1');

/** All packages here fit every platform, so `subdirs` leaves none out. */
export async function findPackages(params: BridgeParams<'repodata.find'>): Promise<BridgeResult<'repodata.find'>> {
  const { names, query = '', limit } = params;
  const channels = await openChannels(await channelsFor(params));
  const found = new Map<string, BridgeResult<'repodata.find'>[string]>();
  for (const channel of channels) {
    // The first channel that has a name supplies its whole entry; versions from later channels are
    // not merged in.
    for (const [name, entry] of packagesOf(channel)) if (!found.has(name)) found.set(name, entry);
  }
  const part = query.toLowerCase();
  // With `names` the query does not filter. An empty query is part of every name and lets all of
  // them through.
  const fitting = [...found.keys()].filter((name) => (names ? names.includes(name) : name.includes(part)));
  // The cut must not take away the best ones.
  const rank = (name: string) => (name === part ? -1 : name.indexOf(part));
  // For `py` the ranks are -1 for `py`, 0 for `pytest` and 3 for `numpy`. The sort is stable, so
  // equal ranks keep the order in which they were found, and without a `limit` the slice takes
  // all.
  const best = fitting.sort((a, b) => rank(a) - rank(b)).slice(0, limit);
  return Object.fromEntries(best.map((name) => [name, found.get(name)!]));
}

function packagesOf({ records }: Channel) {
  const packages = new Map<string, BridgeResult<'repodata.find'>[string]>();
  // Each is listed with its oldest version first, so the newest stays.
  for (const { name, version, build_number: build, channel, summary = '', home = '', size } of records) {
    // Versions add up while the other fields are overwritten: after 1.24.4 and 2.2.0 the entry
    // says 2.2.0 and lists both. Of two builds of one version the later one's size stays.
    const versions = { ...packages.get(name)?.versions, [version]: { size } };
    packages.set(name, { version, build, channel, summary, home, versions });
  }
  return packages;
}
