export type ItemType = 'agent' | 'skill' | 'mcp';

type Described = { id: string; name: string; description: string; category: string; author: string };

export type CatalogAgent = Described & {
  type: 'agent';
  content: { mode: 'primary' | 'subagent' | 'all'; description: string; prompt: string };
};

/** `content` is the address of its text. */
export type CatalogSkill = Described & { type: 'skill'; content: string; githubUrl: string };

export type Parameter = { name: string; key: string; placeholder?: string; optional?: boolean };

type Method = { name: string; content: string; parameters?: Parameter[]; prerequisites?: string[] };

/** `{{key}}` in a configuration takes what the person fills in. */
export type CatalogMcp = Described & {
  type: 'mcp';
  url: string;
  content: string | Method[];
  parameters?: Parameter[];
  prerequisites?: string[];
};

export type CatalogItem = CatalogAgent | CatalogSkill | CatalogMcp;

/** An entry as the makers of MCP servers write it. */
type Entry = { command: string; args?: string[]; env?: Record<string, string> } | { url: string; headers?: object };

export const configText = (entry: Entry): string => JSON.stringify(entry, null, 2);

/** A server that npm has. */
export const npxText = (packageAndArguments: string, env?: Record<string, string>): string =>
  configText({ command: 'npx', args: ['-y', ...packageAndArguments.split(' ')], ...(env && { env }) });
