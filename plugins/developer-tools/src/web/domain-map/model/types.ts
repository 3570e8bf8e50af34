import type { SubscriptionRecord } from '@vorn/kernel';

/** Where something runs, as the map sees it: in the main process or in the window that shows the map. */
export type MapProcess = 'main' | 'window';

interface SnapshotPlugin {
  id: string;
  name: string;
  /** Whether it has code in the main process, and in windows. */
  main: boolean;
  web: boolean;
}

interface SnapshotDomain {
  id: string;
  owner: string;
  home: 'main' | 'renderer';
  events: string[];
  description?: string;
}

interface SnapshotPoint {
  id: string;
  owner: string;
  process: 'main' | 'renderer' | 'any' | 'data';
}

/** The kernel of this window at one moment. */
export interface DomainMapSnapshot {
  plugins: SnapshotPlugin[];
  domains: SnapshotDomain[];
  points: SnapshotPoint[];
  contributions: { pointId: string; pluginId: string }[];
  subscriptions: (SubscriptionRecord & { process: MapProcess })[];
  /** The map's own plugin, whose listeners are no part of the picture. */
  selfPluginId?: string;
  isProvided: (id: string) => boolean;
}

export interface DomainMapSwitches {
  includeDomains?: boolean;
  includeUnprovided?: boolean;
  includePoints?: boolean;
  includeAllPlugins?: boolean;
}

export interface DomainNode extends SnapshotDomain {
  process: MapProcess;
  provided: boolean;
}

/** One plugin's part in one process. */
export interface PlatformNode {
  key: string;
  pluginId: string;
  process: MapProcess;
  name: string;
}

/** This window's copy of an object of the main process. */
export interface MirrorNode {
  key: string;
  domainId: string;
}

/** A contribution that listens to a domain object. */
export interface ContributionNode {
  key: string;
  id: string;
  pointId: string;
  pluginId: string;
  process: MapProcess;
}

/** What one subscriber hears of one domain object, in one process. */
export interface UseEdge {
  key: string;
  domainId: string;
  /** The object's id, or its mirror's key where the subscriber hears it through that. */
  source: string;
  targetKind: SubscriptionRecord['subscriber']['kind'];
  targetId: string;
  targetKey: string;
  pointId?: string;
  user: string;
  process: MapProcess;
  state: boolean;
  events: string[];
}

export interface PointNode {
  key: string;
  pointId: string;
  owner: string;
  process: MapProcess;
}

/** A plugin that contributes to an extension point. */
export interface FeedEdge {
  key: string;
  /** The key of the plugin's platform. */
  from: string;
  point: string;
}

export interface DomainMapModel {
  domains: DomainNode[];
  plugins: PlatformNode[];
  mirrors: MirrorNode[];
  contributions: ContributionNode[];
  uses: UseEdge[];
  points: PointNode[];
  feeds: FeedEdge[];
}

/** Something that happened to a domain object. */
export type DomainActivity =
  | { kind: 'state'; domainId: string }
  | { kind: 'event'; domainId: string; event: string; payload?: unknown };
