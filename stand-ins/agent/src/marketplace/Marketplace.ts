import { join } from 'node:path';
import { fillMcpTemplate, toAgentMcpEntry } from '@vorn/agent-client';
import { changeConfigFile, isRecord, readConfigFile } from '../config/configFile';
import type { ConfigPlace } from '../config/places';
import { listSkills } from '../config/skills';
import { badRequest } from '../http/errors';
import { unreachable } from '../models/endpoint';
import { AGENTS } from './catalog/agents';
import type { ItemType } from './catalog/items';
import { removeSkill, writeSkill } from './skillFiles';

type Installed = Record<string, { type: ItemType }>;
export type Order = { type: ItemType; id: string; content: unknown };

const SAFE_ID = /^[a-z0-9]([a-z0-9._-]*[a-z0-9])?$/i;
const METHOD = '__method';

/** The sections of the configuration that hold what was installed. */
const SECTIONS = ['agent', 'mcp'] as const;

export function listInstalled({ folder, file }: ConfigPlace): Installed {
  const config = readConfigFile(file);
  const configured = SECTIONS.flatMap((type) =>
    Object.keys(config[type] ?? {}).map((id) => [`${type}:${id}`, { type }]),
  );
  const skills = listSkills([folder]).map(({ name }) => [`skill:${name}`, { type: 'skill' }]);
  return Object.fromEntries([...configured, ...skills]) as Installed;
}

/** Returns the file that now holds the item. */
export async function install(
  { type, id, content }: Order,
  parameters: Record<string, string>,
  { folder, file }: ConfigPlace,
): Promise<string> {
  if (!SAFE_ID.test(id)) throw badRequest(`"${id}" is no name for an item.`);
  if (type === 'skill') return installSkill(id, String(content), folder);
  const value = type === 'agent' ? withCatalogName(id, content) : parseEntry(content, parameters);
  if (!isRecord(value)) throw badRequest(`The content of ${id} is no configuration.`);
  if (value.type === 'remote' && !isWebAddress(String(value.url))) {
    throw badRequest(`"${String(value.url)}" is no address of a server. Begin it with https:// or http://.`);
  }
  // A change is merged into what is there, and nothing of an earlier installation may stay.
  if (readConfigFile(file)[type]?.[id as never]) changeConfigFile(file, { [type]: { [id]: null } });
  changeConfigFile(file, { [type]: { [id]: value } });
  return file;
}

/** Returns the file that now holds what the person had written into the item. */
export function remove({ type, id }: Pick<Order, 'type' | 'id'>, { folder, file }: ConfigPlace): string | undefined {
  if (!listInstalled({ folder, file })[`${type}:${id}`]) throw badRequest(`${id} is not installed.`);
  if (type === 'skill') return removeSkill(join(folder, 'skills', id));
  changeConfigFile(file, { [type]: { [id]: null } });
  return undefined;
}

/** An agent is chosen by the name under which it was installed. */
function withCatalogName(id: string, content: unknown): unknown {
  const item = AGENTS.find((agent) => agent.id === id);
  return item && isRecord(content) ? { displayName: item.name, ...content } : content;
}

/** What a variable holds is known only when the server starts. */
const isWebAddress = (text: string) =>
  text.startsWith('{env:') || (URL.canParse(text) && /^https?:$/.test(new URL(text).protocol));

/** An entry is written as text, alone or as one of several methods, with places for what the person fills in. */
function parseEntry(content: unknown, { [METHOD]: methodName, ...parameters }: Record<string, string>): unknown {
  const methods = Array.isArray(content) ? (content as { name: string; content: string }[]) : undefined;
  const method = methods?.find(({ name }) => name === methodName) ?? methods?.[0];
  try {
    const entry: unknown = JSON.parse(fillMcpTemplate(method?.content ?? String(content), parameters));
    return isRecord(entry) ? toAgentMcpEntry(entry) : entry;
  } catch {
    throw badRequest('The configuration of this item is no valid JSON.');
  }
}

async function installSkill(id: string, url: string, folder: string): Promise<string> {
  const response = await fetch(url).catch((error: unknown) => {
    throw unreachable(url, error);
  });
  if (!response.ok) throw new Error(`${url} answered ${response.status}`);
  return writeSkill(join(folder, 'skills', id), await response.text());
}
