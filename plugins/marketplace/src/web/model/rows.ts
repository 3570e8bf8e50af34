/*
 * Turns a marketplace listing into the rows that the installed list and the catalog show. Both
 * builders group the installations by item key, attach each group to an item and pass the rows
 * through the same search, which also sorts them. Sections and type counts are then made from
 * finished rows. The functions keep no state and leave the listing unchanged.
 */
import type { InstalledItem, MarketplaceItem, MarketplaceItemType, MarketplaceListing } from '../../contracts';
import { categoryLabel, installedOnlyItem, isCatalogItem, itemKey, type ShownItem } from './items';

export interface MarketplaceRow {
  /**
   * A built-in item's key has a prefix of its own, so it stays distinct from an installed row for
   * the same item.
   */
  key: string;
  item: ShownItem;
  /** The places that the row shows. */
  installations: InstalledItem[];
}

/** What the list of installed items shows. */
export interface InstalledFilter {
  /** What the person installed. */
  showUser: boolean;
  /** What is there without having been installed. */
  showBuiltIn: boolean;
  /**
   * Applies to workspace places only; a global installation has no workspace id and stays.
   */
  excludedWorkspaceIds: ReadonlySet<string>;
}

type RowSource = Pick<MarketplaceListing, 'items' | 'installed' | 'included'>;

/**
 * Numbers compare by value and case is ignored, so item 2 comes before Item 10.
 */
const names = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/**
 * An item that is installed nowhere still gets a row, with an empty list of places.
 */
export function buildCatalogRows(
  { items, installed }: Pick<RowSource, 'items' | 'installed'>,
  search: string,
  categories: ReadonlySet<string>,
): MarketplaceRow[] {
  const installations = groupByItem(installed);
  const rows = items
    .filter(({ category }) => categories.size === 0 || categories.has(category))
    .map((item) => ({ key: itemKey(item), item, installations: installations.get(itemKey(item)) ?? [] }));
  return searchRows(rows, search);
}

/** What is installed somewhere, each item with the places that the filter leaves. */
export function buildInstalledRows(listing: RowSource, search: string, filter: InstalledFilter): MarketplaceRow[] {
  const { showUser, showBuiltIn, excludedWorkspaceIds } = filter;
  const catalog = new Map(listing.items.map((item) => [itemKey(item), item]));
  const isShown = ({ workspaceId }: InstalledItem) => !workspaceId || !excludedWorkspaceIds.has(workspaceId);
  // Filtering comes before grouping, so an item whose places are all excluded leaves no group and
  // no empty row.
  const own = showUser ? [...groupByItem(listing.installed.filter(isShown))] : [];
  // A group exists only once an installation was put in it, so its first element can be read
  // without a check.
  const rows = [
    ...own.map(([key, installations]) => ({
      key,
      item: fromCatalog(catalog.get(key), installations) ?? installedOnlyItem(installations[0]!),
      installations,
    })),
    ...(showBuiltIn ? listing.included : []).map((item) => ({
      key: `included:${itemKey(item)}`,
      item,
      installations: [],
    })),
  ];
  return searchRows(rows, search);
}

/** An agent that somebody wrote may have the id of one in the catalog. What comes from there has its name or description. */
function fromCatalog(item: MarketplaceItem | undefined, installations: InstalledItem[]): MarketplaceItem | undefined {
  const isOwn = ({ type, name, description }: InstalledItem) =>
    type === 'agent' && name !== undefined && name !== item?.name && description !== item?.description;
  // One installation that matches the catalog's name or description is enough for the whole row to
  // show the catalog entry.
  return installations.every(isOwn) ? undefined : item;
}

function groupByItem(installed: readonly InstalledItem[]): Map<string, InstalledItem[]> {
  const groups = new Map<string, InstalledItem[]>();
  for (const installation of installed) {
    const key = itemKey(installation);
    groups.set(key, [...(groups.get(key) ?? []), installation]);
  }
  return groups;
}

/** The rows whose item holds the words, by name. */
function searchRows(rows: readonly MarketplaceRow[], search: string): MarketplaceRow[] {
  // A blank search becomes the empty text, which every name includes, so no row is lost.
  const wanted = search.trim().toLowerCase();
  const isFound = ({ item }: MarketplaceRow) =>
    [item.name, item.description, item.category, isCatalogItem(item) ? item.author : undefined].some((text) =>
      text?.toLowerCase().includes(wanted),
    );
  // Equal names fall back to the key, which keeps their order independent of the input.
  return rows.filter(isFound).toSorted((a, b) => names.compare(a.item.name, b.item.name) || (a.key < b.key ? -1 : 1));
}

export function countTypes(rows: readonly MarketplaceRow[]): Record<MarketplaceItemType, number> {
  const counts = { agent: 0, mcp: 0, skill: 0 };
  for (const { item } of rows) counts[item.type] += 1;
  return counts;
}

export interface CatalogSection {
  category: string;
  label: string;
  rows: MarketplaceRow[];
}

export function groupRowsByCategory(rows: readonly MarketplaceRow[]): CatalogSection[] {
  const sections = new Map<string, CatalogSection>();
  for (const row of rows) {
    const { category } = row.item;
    // Rows keep their incoming order within a section; only the sections are sorted, by label.
    const section = sections.get(category) ?? { category, label: categoryLabel(category), rows: [] };
    section.rows.push(row);
    sections.set(category, section);
  }
  return [...sections.values()].toSorted((a, b) => names.compare(a.label, b.label));
}
