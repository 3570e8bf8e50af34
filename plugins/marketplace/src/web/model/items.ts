/*
 * Defines the kinds of item that the lists show and derives their keys, labels, origin and install
 * parameters. Two guards tell the kinds apart by a property that just one of them has, and the
 * helpers for author and source branch on these. An item known only from the configuration gets
 * its missing texts here, so its name, description and category can be relied on.
 */
import type {
  IncludedItem,
  InstalledItem,
  MarketplaceItem,
  MarketplaceItemRef,
  MarketplaceItemType,
  McpInstallMethod,
  McpParameter,
} from '../../contracts';

/** What somebody configured and the catalog does not know. */
export interface InstalledOnlyItem extends MarketplaceItemRef {
  name: string;
  description: string;
  category: string;
}

export type ShownItem = MarketplaceItem | IncludedItem | InstalledOnlyItem;

/**
 * The installed list shows its groups in this order.
 */
export const ITEM_TYPES: readonly { type: MarketplaceItemType; label: string }[] = [
  { type: 'agent', label: 'Agents' },
  { type: 'mcp', label: 'MCPs' },
  { type: 'skill', label: 'Skills' },
];

/**
 * The type is part of the key, so an agent and a skill with the same id stay apart.
 */
export const itemKey = ({ type, id }: MarketplaceItemRef): string => `${type}:${id}`;

export const isCatalogItem = (item: ShownItem): item is MarketplaceItem => 'content' in item;
export const isIncludedItem = (item: ShownItem): item is IncludedItem => 'installedIn' in item;

/**
 * Without a name, the id supplies one: "web-search_tool" becomes "Web search tool". Only null or
 * undefined is replaced, so an empty text stays as it is.
 */
export const installedOnlyItem = ({ type, id, name, description, category }: InstalledItem): InstalledOnlyItem => ({
  type,
  id,
  name: name ?? capitalized(id.split(/[-_]/).filter(Boolean).join(' ')),
  description: description ?? 'Configured in Vorn.',
  category: category ?? 'Custom',
});

/**
 * Leaves everything after the first character alone, which is why categoryLabel lowers the word
 * beforehand.
 */
const capitalized = (word: string) => word.charAt(0).toLocaleUpperCase() + word.slice(1);

/** `web_automation` becomes "Web Automation". */
export const categoryLabel = (category: string): string =>
  category
    .split(/[-_\s]+/)
    .filter(Boolean)
    .map((word) => capitalized(word.toLocaleLowerCase()))
    .join(' ');

/** Where an item comes from that nobody installed. */
export const installedInLabel = ({ installedIn }: IncludedItem): string =>
  installedIn === 'Vorn' ? 'Built-in' : installedIn;

export function authorOf(item: ShownItem): string {
  if (isIncludedItem(item)) return item.installedIn;
  // An empty author also becomes "Unknown", unlike the texts filled in with ?? above.
  return isCatalogItem(item) ? item.author || 'Unknown' : 'Vorn';
}

/** A full stop within a word, as in "Node.js", ends nothing. */
export const firstSentence = (text: string): string => /^.*?\.(?=\s|$)/s.exec(text.trim())?.[0] ?? text.trim();

export function sourceUrlOf(item: ShownItem): string | undefined {
  if (!isCatalogItem(item)) return undefined;
  if (item.type === 'skill') return item.githubUrl;
  // Whatever is neither a skill nor an MCP server leads to its author's page.
  return item.type === 'mcp' ? item.url : item.authorUrl;
}

/**
 * Content that is a string is a single configuration, so there are no methods to choose from.
 */
export const installMethodsOf = (item: MarketplaceItem): McpInstallMethod[] =>
  item.type === 'mcp' && typeof item.content !== 'string' ? item.content : [];

/** What the person is asked for. A method may ask otherwise for what the server asks for anyway. */
export function parametersFor(item: MarketplaceItem, methodName: string | undefined): McpParameter[] {
  if (item.type !== 'mcp') return [];
  // A name that matches no method leaves just the parameters of the server.
  const method = installMethodsOf(item).find(({ name }) => name === methodName);
  const all = [...(item.parameters ?? []), ...(method?.parameters ?? [])];
  // In a Map a later entry replaces the value of an equal key but keeps its position. Server keys
  // A and B with method keys B and C give A, the method's B, and C.
  return [...new Map(all.map((parameter) => [parameter.key, parameter])).values()];
}
