/*
 * Builds the scene graph for one model from the places that a layout gives. Planes come first,
 * then platforms, spheres and boxes as instanced meshes, and lines last; whatever has no place in
 * the layout is left out. Beside the graph it fills three maps, `spheres`, `lines` and `curves`,
 * through which the scene later recolours, fades and sends pulses without building anew. Each
 * pickable thing carries the datum from which its tooltip is written.
 */
import {
  box,
  Curve,
  cylinder,
  ellipse,
  Group,
  InstancedMesh,
  Label,
  Lines,
  Mesh,
  sphere,
  type Geometry,
  type InstanceOptions,
  type MaterialOptions,
} from '@vorn/tovrel';
import { localName } from '../model/queries';
import type { DomainMapModel, UseEdge } from '../model/types';
import { mapPalette } from '../palette';
import type { DomainMapDatum } from '../panel/describeDomainMapItem';
import type { DomainMapLayout, Position } from './layoutDomainMap';

/** Names of single things show from so many pixels for a unit of the map: when one goes nearer, not at first sight. */
const NAMES_FROM = 48;
/**
 * Lines are made with this opacity, and the scene returns them to it when they are shown, unlit
 * and nothing is selected.
 */
export const RESTING_OPACITY = 0.35;

/** One sphere of a mesh. */
export interface MapSphere {
  /**
   * Shared by all spheres of its sort, so a single one is addressed by mesh and `index` together.
   */
  mesh: InstancedMesh;
  index: number;
  position: Position;
  /**
   * The colour at rest, which the scene puts back when a flash fades.
   */
  color: string;
}
export interface MapLine {
  lines: Lines;
  kind: 'mirror' | 'use' | 'feed';
  /** The domain objects that it has to do with. */
  involves: readonly string[];
  /**
   * The colour at rest; while traffic runs along the line, the scene replaces it with that of the
   * traffic's kind.
   */
  color: string;
}
export interface MapNodes {
  /** Everything, and what the camera must have in view of it. */
  group: Group;
  content: Group;
  /**
   * Null when no plugin has a place in the layout.
   */
  platforms: InstancedMesh | null;
  /** By the object's id or the mirror's key. */
  spheres: Map<string, MapSphere>;
  /**
   * Mirrors, uses and feeds share this map under their own keys, so keys must differ across the
   * three kinds: a repeated one would replace the earlier entry.
   */
  lines: Map<string, MapLine>;
  /** The ways that pulses follow, by the line's key. */
  curves: Map<string, Curve>;
}

interface Many<Item> {
  items: readonly Item[];
  geometry: Geometry;
  material: MaterialOptions;
  datum: (item: Item) => DomainMapDatum;
  /**
   * Called twice for spheres, once for the mesh and once for the `spheres` map, so it must give
   * the same answer each time.
   */
  instance: (item: Item) => InstanceOptions & { color: string };
  label?: { text: (item: Item) => string; place: 'above' | 'below'; priority: number };
}

interface Look {
  labelClassName: string;
  planeLabelClassName: string;
  /** Round things have a fourth of the triangles: for a processor that has to draw them. */
  isCoarse: boolean;
}

/** Everything that a model shows, without the lights that run through it. */
export function createMapNodes(
  model: DomainMapModel,
  layout: DomainMapLayout,
  { labelClassName, planeLabelClassName, isCoarse }: Look,
): MapNodes {
  const roundness = isCoarse ? { segments: 12, rings: 8 } : { segments: 24, rings: 16 };
  const content = new Group();
  const nodes: MapNodes = {
    group: new Group({ name: 'domain-map', children: [content] }),
    content,
    platforms: null,
    spheres: new Map(),
    lines: new Map(),
    curves: new Map(),
  };
  addPlanes(layout, nodes, planeLabelClassName);
  const addMany = <Item>({ items, geometry, material, datum, instance, label }: Many<Item>): InstancedMesh | null => {
    // No mesh is made for nothing; callers must expect null.
    if (items.length === 0) return null;
    return content.add(
      new InstancedMesh({
        geometry,
        material,
        instances: items.map(instance),
        data: items.map(datum),
        labels: label && {
          ...label,
          minScale: NAMES_FROM,
          className: labelClassName,
          // Instances, data and items share one order, so the index leads back to the item with
          // its own type, which the datum no longer has.
          text: (_datum, index) => label.text(items[index]!),
        },
      }),
    );
  };
  const addSpheres = <Item>(many: Many<Item>, keyOf: (item: Item) => string) => {
    const mesh = addMany(many);
    if (!mesh) return;
    many.items.forEach((item, index) => {
      // The cast holds because callers pass just those items that the layout has a place for.
      const { position, color } = many.instance(item);
      nodes.spheres.set(keyOf(item), { mesh, index, position: position as Position, color });
    });
  };

  nodes.platforms = addMany({
    items: model.plugins.filter(({ key }) => layout.plugins.has(key)),
    geometry: cylinder({ radius: 1, height: 0.12, segments: 48 }),
    material: { roughness: 0.6, metalness: 0.1 },
    datum: (plugin) => ({ kind: 'plugin', plugin }),
    instance: ({ key, process }) => {
      // The filter on `items` above makes the `!` hold; without it, a plugin that has no place
      // would throw here.
      const { position, radius } = layout.plugins.get(key)!;
      const color = process === 'main' ? mapPalette.mainPlatform : mapPalette.windowPlatform;
      // The cylinder has radius 1, so the scale is the radius itself. Height stays at 1: a
      // platform of radius 2.5 is 5 wide and still 0.12 high.
      return { position, scale: [radius, 1, radius], color };
    },
  });
  // Names stand at the front of their platform, where they cover none of what is on it.
  for (const { key, name } of model.plugins) {
    const place = layout.plugins.get(key);
    if (!place) continue;
    const [x, y, z] = place.position;
    // A platform at [2, 0, -1] with radius 1.5 has its name at [2, 0, 0.5].
    const position = [x, y, z + place.radius];
    // Added to the platforms' mesh and not to `content`, because that mesh is what
    // `setShowPlugins` turns on and off.
    nodes.platforms?.add(new Label({ text: name, position, place: 'below', priority: 5, className: labelClassName }));
  }
  addSpheres(
    {
      items: model.domains.filter(({ id }) => layout.domains.has(id)),
      geometry: sphere({ radius: 0.2, ...roundness }),
      material: { roughness: 0.35, metalness: 0.2 },
      datum: (domain) => ({ kind: 'domain', domain }),
      instance: ({ id, provided }) => ({
        position: layout.domains.get(id),
        color: provided ? mapPalette.domain : mapPalette.unprovided,
      }),
      label: { text: ({ id }) => localName(id), place: 'above', priority: 1 },
    },
    ({ id }) => id,
  );
  // Mirrors have their places in `layout.domains` too, but under their own key and not the
  // `domainId`. The same key goes into `spheres`, so an object and its mirror can flash
  // separately.
  addSpheres(
    {
      items: model.mirrors.filter(({ key }) => layout.domains.has(key)),
      geometry: sphere({ radius: 0.18, ...roundness }),
      material: { roughness: 0.2, metalness: 0.1, opacity: 0.8 },
      datum: (mirror) => ({ kind: 'mirror', mirror }),
      instance: ({ key }) => ({ position: layout.domains.get(key), color: mapPalette.mirror }),
      label: { text: ({ domainId }) => localName(domainId), place: 'above', priority: 1 },
    },
    ({ key }) => key,
  );
  addMany({
    items: model.contributions.filter(({ key }) => layout.contributions.has(key)),
    geometry: box(0.15),
    material: { roughness: 0.35, metalness: 0.25 },
    datum: (contribution) => ({ kind: 'contribution', contribution }),
    instance: ({ key }) => ({ position: layout.contributions.get(key), color: mapPalette.contribution }),
    label: { text: ({ id }) => localName(id), place: 'above', priority: 2 },
  });
  addMany({
    items: model.points.filter(({ key }) => layout.points.has(key)),
    geometry: box(0.17),
    material: { roughness: 0.35, metalness: 0.3 },
    datum: (point) => ({ kind: 'point', point }),
    instance: ({ key }) => ({
      position: layout.points.get(key),
      // On a corner, as a diamond.
      rotation: [Math.PI / 4, 0, Math.PI / 4],
      color: mapPalette.point,
    }),
    label: { text: ({ pointId }) => localName(pointId), place: 'below', priority: 2 },
  });
  addLines(model, layout, nodes);
  return nodes;
}

function addLines(model: DomainMapModel, layout: DomainMapLayout, { content, lines, curves }: MapNodes): void {
  const add = (key: string, datum: DomainMapDatum, line: Omit<MapLine, 'lines'>, look: MaterialOptions) => {
    // Without a path there is neither line nor curve, and the scene sends no pulse along a key
    // that has no curve.
    const path = layout.links.get(key);
    if (!path) return;
    // The drawn line and the way of the pulses come from the same curve, so lights stay on their
    // line.
    const way = new Curve(path);
    // Each line is a node with its own material, since the scene sets visibility, opacity and
    // colour line by line.
    const node = new Lines({
      geometry: way.line({ segments: line.kind === 'feed' ? 24 : 32 }),
      material: { color: line.color, opacity: RESTING_OPACITY, ...look },
      arrows: 'end',
      data: datum,
    });
    content.add(node);
    lines.set(key, { ...line, lines: node });
    // Feeds get no curve and so carry no pulses.
    if (line.kind !== 'feed') curves.set(key, way);
  };
  for (const mirror of model.mirrors) {
    const line = { kind: 'mirror', involves: [mirror.domainId], color: mapPalette.mirror } as const;
    add(mirror.key, { kind: 'mirror', mirror }, line, { width: 1.5, dash: 0.12 });
  }
  for (const use of model.uses) {
    const color = use.targetKind === 'plugin' ? mapPalette.pluginUse : mapPalette.use;
    add(use.key, { kind: 'use', use }, { kind: 'use', involves: involvedIn(use), color }, { width: 1.5 });
  }
  for (const feed of model.feeds) {
    // With an empty `involves` a feed belongs to no selection: while an object is selected, feeds
    // that are shown fade like other uninvolved lines.
    add(feed.key, { kind: 'feed', feed }, { kind: 'feed', involves: [], color: mapPalette.point }, { width: 1.2 });
  }
}

/**
 * Selecting either end brings out a use between two domain objects. For other targets just the
 * object listened to counts, since the rest can't be selected.
 */
const involvedIn = ({ domainId, targetKind, targetId }: UseEdge) =>
  targetKind === 'domain-object' ? [domainId, targetId] : [domainId];

const PLANE_NAMES = { main: 'Main process', window: 'This window' } as const;

/** The two discs on which everything stands. */
function addPlanes({ planes }: DomainMapLayout, { group, content }: MapNodes, className: string): void {
  for (const { process, y, radius } of planes) {
    // Framed by its outline: the corners of the box around a disc lie far outside it.
    group.add(
      new Mesh({
        geometry: cylinder({ radius, height: 0.02, segments: 96 }),
        material: { color: mapPalette.plane, unlit: true, opacity: 0.05 },
        position: [0, y - 0.08, 0],
        pickable: false,
      }),
    );
    // Outline and name go into `content`, by which the camera is framed, so the name at the front
    // edge counts for the view as well.
    content.add(
      new Lines({
        geometry: ellipse({ radius, center: [0, y - 0.07, 0] }).line({ segments: 128 }),
        material: { color: mapPalette.plane, opacity: RESTING_OPACITY, width: 1 },
        pickable: false,
      }),
      new Label({ text: PLANE_NAMES[process], position: [0, y, radius], place: 'below', priority: 10, className }),
    );
  }
}
