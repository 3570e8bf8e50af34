/*
 * Turns the thing under the pointer into a title and label-value rows for a tooltip. The map's
 * nodes carry a `DomainMapDatum`; `describeDomainMapItem` chooses the rows by its `kind` and looks
 * up in the current model what the datum itself lacks, such as listeners or contributors. Points
 * and feeds share `describePoint`, so a feed line shows the point it leads to. Nothing is kept
 * between calls.
 */
import { domainSubscriberLabels, listensToText, subscriberLabel } from '../model/queries';
import type {
  ContributionNode,
  DomainMapModel,
  DomainNode,
  FeedEdge,
  MapProcess,
  MirrorNode,
  PlatformNode,
  PointNode,
  UseEdge,
} from '../model/types';

/** What each thing in the picture carries, so that a pointer over it finds out what it is. */
export type DomainMapDatum =
  | { kind: 'domain'; domain: DomainNode }
  | { kind: 'mirror'; mirror: MirrorNode }
  | { kind: 'contribution'; contribution: ContributionNode }
  | { kind: 'point'; point: PointNode }
  | { kind: 'feed'; feed: FeedEdge }
  | { kind: 'plugin'; plugin: PlatformNode }
  | { kind: 'use'; use: UseEdge };

type Row = readonly [label: string, value: string | number];
export interface ItemDetails {
  title: string;
  rows: readonly Row[];
}

const processText = (process: MapProcess) => (process === 'main' ? 'main process' : 'this window');
/**
 * An empty list joins to an empty string, which is falsy, so `none` takes its place: [] with
 * 'nobody' gives 'nobody'.
 */
const listText = (items: readonly string[], none: string) => items.join(', ') || none;

/** What stands in the box beside the pointer. */
export function describeDomainMapItem(model: DomainMapModel, datum: DomainMapDatum): ItemDetails | undefined {
  switch (datum.kind) {
    case 'domain': {
      const { id, owner, process, events, provided } = datum.domain;
      const rows: Row[] = [
        ['Owned by', owner],
        ['Lives in', processText(process)],
        ['Events', listText(events, 'none')],
        ['Subscribers', listText(domainSubscriberLabels(model, id), 'none')],
      ];
      return { title: id, rows: provided ? rows : [...rows, ['Status', 'not provided']] };
    }
    case 'mirror':
      return {
        title: `Mirror of ${datum.mirror.domainId}`,
        rows: [
          ['Held by', "this window's kernel"],
          ['Kept in step', 'state and events, from main'],
          ['Method calls', 'forwarded to main'],
        ],
      };
    case 'contribution': {
      const { key, id, pointId, pluginId, process } = datum.contribution;
      // Here the contribution is the target of a use, and the use's `domainId` is what it listens
      // to.
      const heard = model.uses.filter(({ targetKey }) => targetKey === key).map(({ domainId }) => domainId);
      return {
        title: `${id} (contribution)`,
        rows: [
          ['Contributes to', pointId],
          ['Shipped by', pluginId],
          ['In', processText(process)],
          ['Listens to', listText(heard, 'nothing')],
        ],
      };
    }
    case 'feed': {
      // A feed carries just the key of its point. If the model has no point with that key, the
      // result is undefined instead of a half-filled box.
      const point = model.points.find(({ key }) => key === datum.feed.point);
      return point && describePoint(model, point);
    }
    case 'point':
      return describePoint(model, datum.point);
    case 'plugin': {
      const { key, pluginId, process, name } = datum.plugin;
      // The process must match as well as the plugin: one with platforms in both processes gets
      // separate numbers for each.
      const own = model.domains.filter((domain) => domain.owner === pluginId && domain.process === process);
      const uses = model.uses.filter(({ user, process: where }) => user === pluginId && where === process);
      const rows: Row[] = [
        ['Plugin', pluginId],
        ['Runs in', processText(process)],
        ['Domain objects', own.length],
        ['Subscriptions', uses.length],
      ];
      // This one platform stands for the holder of the mirrors, so the row is added by its key and
      // left out while there are none.
      const hasMirrors = key === 'window:kernel' && model.mirrors.length > 0;
      return { title: name, rows: hasMirrors ? [...rows, ['Mirrors held', model.mirrors.length]] : rows };
    }
    case 'use': {
      const { use } = datum;
      const rows: Row[] = [
        ['Listens to', listensToText(use)],
        ...(use.pointId === undefined ? [] : [['Contribution to', use.pointId] as const]),
        ['Shipped by', use.user],
        ['In', processText(use.process)],
      ];
      // A use that has the object itself as its `source` listens directly. With another source it
      // hears through a mirror, and the title says so.
      const through = use.source === use.domainId ? '' : ' (mirror)';
      return { title: `${subscriberLabel(use)} listens to ${use.domainId}${through}`, rows };
    }
  }
}

function describePoint({ feeds }: DomainMapModel, { key, pointId, owner, process }: PointNode): ItemDetails {
  // Cuts the key after its first colon: 'window:a:b' gives 'a:b'. Without a colon `indexOf` gives
  // -1, so the slice starts at 0 and keeps the whole text.
  const contributors = feeds.filter(({ point }) => point === key).map(({ from }) => from.slice(from.indexOf(':') + 1));
  return {
    title: `${pointId} (extension point)`,
    rows: [
      ['Offered by', owner],
      ['Contributed to by', listText(contributors, 'nobody')],
      ['In', processText(process)],
    ],
  };
}
