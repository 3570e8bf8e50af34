/*
 * Builds and queries the list of slash commands, as plain functions without state. Commands of the
 * program and of the agent server are first merged into items of one shape; grouping, searching
 * and resolving then work on that merged list. An item's id is what is typed, and its clientKey
 * tells the program's commands from the server's.
 */
import type { CommandRecord } from '@vorn/agent-client';

/**
 * The order of these keys is the order of the groups and of the merged list.
 */
export const slashCommandCategories = { action: 'Actions', command: 'Commands', skill: 'Skills', mcp: 'MCP' } as const;

export type SlashCommandCategory = keyof typeof slashCommandCategories;

/** A command that runs inside the program. */
export interface ClientCommand {
  key: string;
  name: string;
  description?: string;
  aliases: readonly string[];
}

export interface SlashCommandItem {
  /** What is typed after the slash. */
  id: string;
  label: string;
  description?: string;
  category: SlashCommandCategory;
  aliases: readonly string[];
  /** The contribution that brings the command; the agent server's own have none. */
  clientKey?: string;
}

export type ServerCommand = Pick<CommandRecord, 'name' | 'description' | 'source'>;

const CATEGORIES = Object.keys(slashCommandCategories) as SlashCommandCategory[];

/**
 * A source other than skill or mcp, or none, counts as a plain command.
 */
const categoryOf = ({ source }: ServerCommand): SlashCommandCategory =>
  source === 'skill' || source === 'mcp' ? source : 'command';

function clientItems(commands: readonly ClientCommand[]): SlashCommandItem[] {
  // From each name to the key that took it first. A later command of that name is dropped with a
  // warning that names both.
  const keys = new Map<string, string>();
  return commands.flatMap(({ key, name, description, aliases }) => {
    const listed = keys.get(name);
    if (listed !== undefined) {
      console.warn(`[vorn.chat] ${key} is not listed: ${listed} already answers to /${name}.`);
      return [];
    }
    keys.set(name, key);
    return { id: name, label: name, category: 'action', aliases, clientKey: key, ...(description && { description }) };
  });
}

/** One list of all commands. The program's own hide those of the agent server that have their names. */
export function mergeSlashCommands(
  client: readonly ClientCommand[],
  server: readonly ServerCommand[],
): SlashCommandItem[] {
  const own = clientItems(client);
  // Names are compared, not aliases: a server command called "smol" stays beside a program command
  // with that alias, and resolveSlashCommand then prefers it, since it looks at ids first.
  const others = server.filter(({ name }) => !own.some(({ id }) => id === name));
  // Gathered before the loop, so that a skill gets its suffix even when it comes before the
  // command of its name.
  const plainNames = new Set(others.filter((command) => categoryOf(command) !== 'skill').map(({ name }) => name));
  const items = new Map(own.map((item) => [`action ${item.id}`, item]));
  for (const command of others) {
    const category = categoryOf(command);
    const { name, description } = command;
    // With a command and a skill both called "review", the skill becomes "review:skill"; alone it
    // stays "review".
    const id = category === 'skill' && plainNames.has(name) ? `${name}:skill` : name;
    const key = `${category} ${id}`;
    // Within a category the first item of an id wins, and later ones are dropped silently.
    if (!items.has(key)) items.set(key, { id, label: id, category, aliases: [], ...(description && { description }) });
  }
  // The sort is stable, so within a category the order of the input remains.
  return [...items.values()].toSorted((a, b) => CATEGORIES.indexOf(a.category) - CATEGORIES.indexOf(b.category));
}

export function groupSlashCommands(items: readonly SlashCommandItem[]) {
  return CATEGORIES.map((id) => ({
    id,
    label: slashCommandCategories[id],
    items: items.filter(({ category }) => category === id),
  })).filter((group) => group.items.length > 0);
}

/**
 * Checks from the best match down, so an item gets its highest score. The query must already be
 * lowercase and not empty, as searchSlashCommands sees to. For "mp", "compact" scores 2, since the
 * match lies inside its name.
 */
function scoreOf({ id, aliases, description = '' }: SlashCommandItem, query: string): number {
  const name = id.toLowerCase();
  const others = aliases.map((alias) => alias.toLowerCase());
  if (name === query) return 6;
  if (name.startsWith(query)) return 5;
  if (others.includes(query)) return 4;
  if (others.some((alias) => alias.startsWith(query))) return 3;
  if (name.includes(query)) return 2;
  return [...others, description.toLowerCase()].some((text) => text.includes(query)) ? 1 : 0;
}

export function searchSlashCommands(search: string, items: readonly SlashCommandItem[]): SlashCommandItem[] {
  const query = search.trim().toLowerCase();
  // An empty search lists everything in its order, as a copy that the caller may change.
  if (query === '') return [...items];
  return items
    .map((item) => ({ item, score: scoreOf(item, query) }))
    .filter(({ score }) => score > 0)
    .toSorted((a, b) => b.score - a.score)
    .map(({ item }) => item);
}

/** The command that a typed name stands for. */
export const resolveSlashCommand = (name: string, items: readonly SlashCommandItem[]): SlashCommandItem | undefined =>
  items.find(({ id }) => id === name) ?? items.find(({ aliases }) => aliases.includes(name));

/** What the agent server answers to. */
export const serverCommandNames = (items: readonly SlashCommandItem[]): string[] =>
  items.filter(({ clientKey }) => clientKey === undefined).map(({ id }) => id);
