/*
 * Computes where everything in the map stands and how its lines bend, from the model alone and
 * without drawing. Items are first grouped by the platform they stand on, under keys of the form
 * `process:plugin`. The sizes of these groups give each platform's rings and radius, the radii
 * give the arrangement within a plane, and the widest arrangement gives the distance between the
 * two planes. Positions are filled in before the lines, because a line looks up both its ends in
 * the finished maps.
 */
import type { DomainMapModel, MapProcess, PlatformNode } from '../model/types';

/** x, y and z; y is up. */
export type Position = readonly [x: number, y: number, z: number];
type Path = readonly [start: Position, control: Position, end: Position];

export interface DomainMapLayout {
  planes: { process: MapProcess; y: number; radius: number }[];
  /** By the platform's key. */
  plugins: Map<string, { position: Position; radius: number }>;
  /** By the object's id or the mirror's key. */
  domains: Map<string, Position>;
  contributions: Map<string, Position>;
  points: Map<string, Position>;
  /** By the edge's key. */
  links: Map<string, Path>;
}

const TURN = 2 * Math.PI;
const PLATFORM_GAP = 0.9;

/** The radius on which so many things stand without touching. */
const ringOf = (count: number, spacing: number, least: number) =>
  count === 0 ? 0 : Math.max(least, (count * spacing) / TURN);

interface Rings {
  domains: number;
  contributions: number;
  points: number;
  platform: number;
}

/**
 * From the middle outwards: domains, contributions, points, each ring clear of those inside it. A
 * single domain stands in the middle itself. Four domains and one contribution give rings of 0.48
 * (4 × 0.75 / 2π) and 0.78, so the platform's radius is 1.23; an empty platform gets 0.55.
 */
function ringsOf(domainCount: number, contributionCount: number, pointCount: number): Rings {
  const domains = domainCount > 1 ? ringOf(domainCount, 0.75, 0.45) : 0;
  const contributions = ringOf(contributionCount, 0.48, domains + 0.3);
  const points = ringOf(pointCount, 0.4, Math.max(domains, contributions) + 0.35);
  return { domains, contributions, points, platform: Math.max(0.55, Math.max(domains, contributions, points) + 0.45) };
}

/** The kernel's platform in the middle, the others around it, each with room for its size. */
export function arrangePlatforms(platforms: readonly PlatformNode[], radiusOf: (key: string) => number) {
  const places = new Map<string, { x: number; z: number; radius: number }>();
  // Without a kernel, a lone platform takes the middle; several leave it empty.
  const center =
    platforms.find(({ pluginId }) => pluginId === 'kernel') ?? (platforms.length === 1 ? platforms[0] : undefined);
  const centerRadius = center ? radiusOf(center.key) : 0;
  if (center) places.set(center.key, { x: 0, z: 0, radius: centerRadius });
  const around = platforms.filter((platform) => platform !== center).map(({ key }) => ({ key, radius: radiusOf(key) }));
  if (around.length === 0) return { radius: centerRadius, places };

  const total = around.reduce((sum, { radius }) => sum + 2 * radius + PLATFORM_GAP, 0);
  const largest = Math.max(...around.map(({ radius }) => radius));
  // Far enough out to clear the middle, and long enough around for the sum of the widths. If the
  // middle and two others have radius 0.55, each width is 2 and `total` is 4; the first term wins
  // with 2.0, and the two stand opposite each other at x = -2 and x = 2.
  const orbit = Math.max(centerRadius + largest + PLATFORM_GAP, (1.15 * total) / TURN);
  let before = 0;
  for (const { key, radius } of around) {
    const width = 2 * radius + PLATFORM_GAP;
    const angle = Math.PI / 2 + (TURN * (before + width / 2)) / total;
    places.set(key, { x: orbit * Math.cos(angle), z: orbit * Math.sin(angle), radius });
    before += width;
  }
  return { radius: orbit + largest, places };
}

/** Where a line bends: outwards between the planes, upwards on one of them. */
export function archPoint(one: Position, other: Position): Position {
  const [x, y, z] = [0, 1, 2].map((axis) => (one[axis]! + other[axis]!) / 2) as [number, number, number];
  // Heights on one plane differ by at most 0.4 and the planes lie at least 5 apart, so 0.8
  // separates the two cases.
  if (Math.abs(one[1] - other[1]) > 0.8) return [1.25 * x, y, 1.25 * z];
  const distance = Math.hypot(one[0] - other[0], one[2] - other[2]);
  return [x, Math.max(one[1], other[1]) + 0.5 + 0.12 * distance, z];
}

/** Keys by the platform that they stand on. */
function group<Item>(items: readonly Item[], place: (item: Item) => string, key: (item: Item) => string) {
  const groups = new Map<string, string[]>();
  for (const item of items) groups.set(place(item), [...(groups.get(place(item)) ?? []), key(item)]);
  return groups;
}

/** The place of everything in the map. The same model always lies the same way. */
export function layoutDomainMap(model: DomainMapModel): DomainMapLayout {
  // Mirrors stand on the kernel's platform in the window, whoever owns the object. Without such a
  // platform they get no place, and their lines are left out.
  const domainsOn = group(
    [
      ...model.domains.map(({ id, process, owner }) => ({ key: id, on: `${process}:${owner}` })),
      ...model.mirrors.map(({ key }) => ({ key, on: 'window:kernel' })),
    ],
    ({ on }) => on,
    ({ key }) => key,
  );
  const contributionsOn = group(
    model.contributions,
    ({ process, pluginId }) => `${process}:${pluginId}`,
    ({ key }) => key,
  );
  const pointsOn = group(
    model.points,
    ({ process, owner }) => `${process}:${owner}`,
    ({ key }) => key,
  );
  // The three lists must stay in the order of `ringsOf`'s parameters: all are plain numbers, so
  // the type checker would not notice a swap.
  const rings = (key: string) =>
    ringsOf(
      ...([domainsOn, contributionsOn, pointsOn].map((on) => on.get(key)?.length ?? 0) as [number, number, number]),
    );

  const arranged = (['main', 'window'] as const).map((process) => ({
    process,
    ...arrangePlatforms(
      model.plugins.filter((platform) => platform.process === process),
      (key) => rings(key).platform,
    ),
  }));
  // 5 apart up to a radius of about 7.1; a radius of 10 gives 7, so the planes lie at 3.5 and
  // -3.5.
  const distance = Math.max(5, 0.7 * Math.max(...arranged.map(({ radius }) => radius)));
  const layout: DomainMapLayout = {
    planes: arranged.map(({ process, radius }) => {
      return { process, y: (process === 'main' ? 1 : -1) * (distance / 2), radius: radius + 1 };
    }),
    plugins: new Map(),
    domains: new Map(),
    contributions: new Map(),
    points: new Map(),
    links: new Map(),
  };

  for (const [index, { places }] of arranged.entries()) {
    const { y } = layout.planes[index]!;
    for (const [key, { x, z, radius }] of places) {
      layout.plugins.set(key, { position: [x, y, z], radius });
      const ring = rings(key);
      /** `turn` is the share of a step by which the first one stands beside the ring's beginning. */
      const place = (
        keys: readonly string[] = [],
        at: Map<string, Position>,
        from: number,
        height: number,
        turn: number,
      ) =>
        keys.forEach((item, place) => {
          // With four keys and a `turn` of 0.5 the first stands at 45 degrees and the others
          // follow in steps of 90.
          const angle = (TURN * (place + turn)) / keys.length;
          at.set(item, [x + from * Math.cos(angle), y + height, z + from * Math.sin(angle)]);
        });
      const contributions = contributionsOn.get(key);
      // A lone contribution takes the free middle. `ring` still counts it at 0.3, so the points
      // and the platform keep their radius.
      const isAlone = contributions?.length === 1 && !domainsOn.has(key);
      place(domainsOn.get(key), layout.domains, ring.domains, 0.4, 0);
      place(contributions, layout.contributions, isAlone ? 0 : ring.contributions, 0.25, 0.25);
      place(pointsOn.get(key), layout.points, ring.points, 0.12, 0.5);
    }
  }

  const link = (key: string, start: Position | undefined, end: Position | undefined) => {
    if (start && end) layout.links.set(key, [start, archPoint(start, end), end]);
  };
  for (const { key, domainId } of model.mirrors) link(key, layout.domains.get(domainId), layout.domains.get(key));
  // A use whose target has no place of its own ends at the platform of its user; one whose source
  // has none gets no line.
  for (const { key, source, targetKey, process, user } of model.uses) {
    const target = layout.domains.get(targetKey) ?? layout.contributions.get(targetKey);
    link(key, layout.domains.get(source), target ?? layout.plugins.get(`${process}:${user}`)?.position);
  }
  for (const { key, from, point } of model.feeds) {
    link(key, layout.plugins.get(from)?.position, layout.points.get(point));
  }
  return layout;
}
