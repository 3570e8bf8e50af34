/*
 * Describes what a marketplace item looks like and holds a small list of items that are written
 * out in the code. An agent carries its settings as an object, while an MCP server carries its
 * configuration as JSON text, in which places in double braces wait for the person's values.
 */
import type { McpEntry } from '../mcp/McpConnection';

/**
 * Wider than CatalogItem below, which has no variant for a skill.
 */
export type ItemType = 'agent' | 'skill' | 'mcp';

/**
 * `key` has to be the text between the braces: the value for the key `url` goes where the content
 * says `{{url}}`. A key that differs leaves that place unfilled.
 */
type Parameter = { name: string; key: string; placeholder?: string; optional?: boolean };
type Described = { id: string; name: string; description: string; category: string; author?: string };
/**
 * `type` tells the variants apart, so check it before reading `content`: it is an object for an
 * agent and a string for an MCP server.
 */
type CatalogItem = Described &
  (
    | { type: 'agent'; content: { mode: 'primary' | 'subagent' | 'all'; description: string; prompt: string } }
    | { type: 'mcp'; url: string; content: string; parameters?: Parameter[] }
  );

/** `{{key}}` in an entry takes what the person fills in. */
const mcpEntry = (entry: McpEntry) => JSON.stringify(entry, null, 2);

/** What can be had without a network. */
export const CATALOG: CatalogItem[] = [
  {
    type: 'agent',
    id: 'reviewer',
    name: 'Reviewer',
    description: 'Reads changes with fresh eyes and names real faults.',
    category: 'Quality',
    author: 'Vorn',
    content: {
      mode: 'subagent',
      description: 'Reviews changes and reports faults, the worst first',
      prompt:
        'Review the changes that you are given. Report only faults that would hurt somebody: wrong results, lost data, ' +
        'unsafe input. Name file and line, say what happens, and propose the smallest repair. Change nothing.',
    },
  },
  {
    type: 'agent',
    id: 'writer',
    name: 'Documentation writer',
    description: 'Writes short documentation that people read.',
    category: 'Writing',
    author: 'Vorn',
    content: {
      mode: 'all',
      description: 'Writes and mends documentation',
      prompt:
        'Write documentation for people in a hurry. Begin with what the reader can do with the thing, then show how. ' +
        'Check every command and every name against the code before you write it down.',
    },
  },
  {
    type: 'mcp',
    id: 'own-server',
    name: 'Your own server',
    description: 'Connects an MCP server that you know the address of.',
    category: 'Connections',
    author: 'Vorn',
    url: 'https://modelcontextprotocol.io',
    content: mcpEntry({ type: 'remote', url: '{{url}}', enabled: true }),
    parameters: [{ name: 'Address', key: 'url', placeholder: 'https://example.com/mcp' }],
  },
];
