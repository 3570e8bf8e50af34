import { type Arrangement, type Layout, layoutColumns } from '@vorn/plugin-work-sessions/contracts';

/** For each pane the keys of the elements that it stands in, from the outermost to its own. */
type Places = ReadonlyMap<string, readonly string[]>;

function placesIn({ groups }: Layout, arrangement: Arrangement): Places {
  return new Map(
    layoutColumns(groups).flatMap((column) => {
      const area = arrangement === 'carousel' && column.pinned ? 'pinned' : 'track';
      return column.groups.flatMap((group) =>
        group.tabs.map(({ id }) => [id, [area, column.id, group.id, id]] as const),
      );
    }),
  );
}

const parentKey = (place: readonly string[], depth: number) => JSON.stringify(place.slice(0, depth));

/** The children of every element in their order, as far as both layouts have them. */
function commonOrder(places: Places, other: Places): Map<string, string> {
  const known = new Set(
    Array.from(other.values(), (place) => place.map((_key, depth) => parentKey(place, depth + 1))).flat(),
  );
  const children = new Map<string, Set<string>>();
  for (const place of places.values()) {
    place.forEach((_key, depth) => {
      const child = parentKey(place, depth + 1);
      const parent = parentKey(place, depth);
      if (known.has(child)) children.set(parent, (children.get(parent) ?? new Set()).add(child));
    });
  }
  return new Map(Array.from(children, ([parent, keys]) => [parent, Array.from(keys).join()]));
}

interface Placement {
  layout: Layout;
  arrangement: Arrangement;
}

/** The panes that lose their place, or whose place changes its order among its neighbours. */
export function displacedPanes(before: Placement, after: Placement): string[] {
  if (before.layout.groups === after.layout.groups && before.arrangement === after.arrangement) return [];
  const [old, next] = [before, after].map(({ layout, arrangement }) => placesIn(layout, arrangement)) as [
    Places,
    Places,
  ];
  const [oldOrder, nextOrder] = [commonOrder(old, next), commonOrder(next, old)];
  return Array.from(old).flatMap(([id, place]) => {
    const nextPlace = next.get(id);
    if (!nextPlace) return [];
    const hasMoved = place.some((key, depth) => {
      const parent = parentKey(place, depth);
      return key !== nextPlace[depth] || oldOrder.get(parent) !== nextOrder.get(parent);
    });
    return hasMoved ? [id] : [];
  });
}
