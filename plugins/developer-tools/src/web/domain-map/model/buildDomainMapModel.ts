/*
 * Turns a snapshot of plugins, domain objects, points and subscriptions into the sorted nodes and
 * edges of the map. Domain objects are chosen first, because a subscription is kept only if its
 * object is shown; points and their feeds follow. On the way each step asks one shared callback
 * for the plugin platforms it refers to, so a platform appears when something needs it, or when
 * includeAllPlugins adds the rest. Platform keys carry the process, so one plugin can stand once
 * in main and once in the window.
 */
import type {
  ContributionNode,
  DomainMapModel,
  DomainMapSnapshot,
  DomainMapSwitches,
  DomainNode,
  FeedEdge,
  MapProcess,
  PlatformNode,
  PointNode,
  UseEdge,
} from './types';

const SELF = 'vorn.domain-map';

const byText =
  <Item>(textOf: (item: Item) => string) =>
  (one: Item, other: Item) =>
    textOf(one).localeCompare(textOf(other));
/**
 * Puts main before window: for a main item against a window item this gives 0 - 1 = -1.
 */
const byProcess = (one: { process: MapProcess }, other: { process: MapProcess }) =>
  Number(one.process === 'window') - Number(other.process === 'window');

const platformKey = (process: MapProcess, pluginId: string) => `${process}:${pluginId}`;
const other = (process: MapProcess): MapProcess => (process === 'main' ? 'window' : 'main');

/** What the map shows of a snapshot. The keys in it name places, lines and lights everywhere in the map. */
export function buildDomainMapModel(snapshot: DomainMapSnapshot, switches: DomainMapSwitches = {}): DomainMapModel {
  const {
    includeDomains = true,
    includeUnprovided = false,
    includePoints = false,
    includeAllPlugins = false,
  } = switches;
  const names = new Map([['kernel', 'Kernel'], ...snapshot.plugins.map(({ id, name }) => [id, name] as const)]);
  // Which plugin has code in which process. The kernel is entered for both by hand, because it
  // needs no main or web flag to run there.
  const parts = new Set([
    ...(['main', 'window'] as const).map((process) => platformKey(process, 'kernel')),
    ...snapshot.plugins.filter(({ main }) => main).map(({ id }) => platformKey('main', id)),
    ...snapshot.plugins.filter(({ web }) => web).map(({ id }) => platformKey('window', id)),
  ]);
  const platforms = new Map<string, PlatformNode>();
  // Adds the platform on the first request and returns its key on every one, so callers can ask
  // repeatedly without making duplicates. An id without a known name is shown as its own name.
  const platform = (process: MapProcess, pluginId: string): string => {
    const key = platformKey(process, pluginId);
    if (!platforms.has(key)) platforms.set(key, { key, pluginId, process, name: names.get(pluginId) ?? pluginId });
    return key;
  };

  const domains = includeDomains ? domainNodes(snapshot, includeUnprovided) : [];
  for (const { process, owner } of domains) platform(process, owner);
  const { uses, contributions, mirrored } = readSubscriptions(snapshot, domains, platform);
  // Mirrors are held by the window's kernel, so its platform has to stand even if nothing else
  // refers to it.
  if (mirrored.size > 0) platform('window', 'kernel');

  const points: PointNode[] = [];
  const feeds = new Map<string, FeedEdge>();
  for (const { id, owner, process: wanted } of includePoints ? snapshot.points : []) {
    const hasMainPart = parts.has(platformKey('main', owner));
    // 'renderer' gives window and 'main' gives main. The other two, 'any' and 'data', follow the
    // owner: main if it has a part there, otherwise window.
    const process = wanted === 'renderer' || (wanted !== 'main' && !hasMainPart) ? 'window' : 'main';
    const key = `${process}:point:${id}`;
    platform(process, owner);
    points.push({ key, pointId: id, owner, process });
    for (const { pluginId } of snapshot.contributions.filter(({ pointId }) => pointId === id)) {
      // Prefers the contributor's part in the point's own process. A plugin with web code alone
      // that feeds a main point is drawn from its window platform instead.
      const from = platform(parts.has(platformKey(process, pluginId)) ? process : other(process), pluginId);
      // Several contributions of one plugin to one point share this key and become one line.
      feeds.set(`feed:${from}>${key}`, { key: `feed:${from}>${key}`, from, point: key });
    }
  }
  if (includeAllPlugins) {
    for (const pluginId of ['kernel', ...snapshot.plugins.map(({ id }) => id)]) {
      for (const process of ['main', 'window'] as const) {
        if (parts.has(platformKey(process, pluginId))) platform(process, pluginId);
      }
    }
  }

  // The operands are swapped against byProcess because here true has to come first: kernel against
  // another plugin gives 0 - 1 = -1.
  const kernelFirst = (one: PlatformNode, next: PlatformNode) =>
    Number(next.pluginId === 'kernel') - Number(one.pluginId === 'kernel');
  return {
    domains,
    plugins: [...platforms.values()].toSorted(
      (one, next) => byProcess(one, next) || kernelFirst(one, next) || one.pluginId.localeCompare(next.pluginId),
    ),
    mirrors: [...mirrored].toSorted().map((domainId) => ({ key: `mirror:${domainId}`, domainId })),
    contributions: contributions.toSorted(byText(({ key }) => key)),
    uses: uses.toSorted(byText(({ key }) => key)),
    points: points.toSorted(byText(({ key }) => key)),
    feeds: [...feeds.values()].toSorted(byText(({ key }) => key)),
  };
}

function domainNodes({ domains, isProvided }: DomainMapSnapshot, includeUnprovided: boolean): DomainNode[] {
  return domains
    .map((domain): DomainNode => {
      return { ...domain, process: domain.home === 'main' ? 'main' : 'window', provided: isProvided(domain.id) };
    })
    .filter(({ provided }) => provided || includeUnprovided)
    .toSorted((one, next) => byProcess(one, next) || one.id.localeCompare(next.id));
}

/** Who listens to whom. A window hears an object of the main process through its mirror. */
function readSubscriptions(
  { subscriptions, selfPluginId = SELF }: DomainMapSnapshot,
  domains: readonly DomainNode[],
  platform: (process: MapProcess, pluginId: string) => string,
) {
  const shown = new Map(domains.map((domain) => [domain.id, domain]));
  const uses = new Map<string, UseEdge>();
  const contributions = new Map<string, ContributionNode>();
  const mirrored = new Set<string>();
  for (const { domainId, subscriber, process, state, events } of subscriptions) {
    const { kind, id, pluginId } = subscriber;
    const domain = shown.get(domainId);
    // An edge needs a shown object. The map's own listeners are left out, and so are main
    // subscribers of window objects, since mirrors run only from main to window.
    if (!domain || pluginId === selfPluginId || (domain.process === 'window' && process === 'main')) continue;
    const isMirrored = domain.process === 'main' && process === 'window';
    if (isMirrored) mirrored.add(domainId);
    // The platform is requested for each kind, so the subscriber's plugin is on the map even when
    // the edge ends at a domain object or a contribution.
    let targetKey = platform(process, pluginId);
    if (kind === 'domain-object') targetKey = id;
    if (kind === 'contribution') {
      const { pointId } = subscriber;
      targetKey = `${process}:contrib:${pointId}:${id}`;
      contributions.set(targetKey, { key: targetKey, id, pointId, pluginId, process });
    }
    const key = `use:${process}:${kind}:${targetKey}<${domainId}`;
    const known = uses.get(key);
    // Records with the same key merge into one edge: state stays true once a record has it, and
    // events form a sorted set. Events ['b'] followed by ['a', 'b'] give ['a', 'b'].
    uses.set(key, {
      key,
      domainId,
      source: isMirrored ? `mirror:${domainId}` : domainId,
      targetKind: kind,
      targetId: id,
      targetKey,
      ...(kind === 'contribution' && { pointId: subscriber.pointId }),
      user: pluginId,
      process,
      state: state || (known?.state ?? false),
      events: [...new Set([...(known?.events ?? []), ...events])].toSorted(),
    });
  }
  return { uses: [...uses.values()], contributions: [...contributions.values()], mirrored };
}
