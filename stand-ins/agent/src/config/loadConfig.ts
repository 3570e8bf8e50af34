import { join } from 'node:path';
import type { AgentConfig } from '@vorn/agent-client';
import { asAdded, rulesOfConfig } from '../permissions/rules';
import type { Rule } from '../permissions/rules';
import { fileProblems } from '../sessions/fileProblems';
import { invalidConfig, isRecord, readConfigFile } from './configFile';
import { findSlip } from './findSlip';
import { projectPlace, userPlace } from './places';

/** What other programs call sections of theirs, and what they are called here. */
const NAMES_ELSEWHERE = [
  ['permissions', 'permission'],
  ['mcpServers', 'mcp'],
] as const;

export type LoadedConfig = {
  /** All sources merged, later ones over earlier ones. Each has plugins of its own. */
  merged: AgentConfig;
  /** What the user chose for this project alone. */
  ofProject: AgentConfig;
  /** The rules of all sources, one after the other: the last one that fits wins. */
  rules: Rule[];
};

/**
 * The user's file, what the user chose for this project, then the file of the program that started the agent, and what
 * that said in the environment.
 */
export function loadConfig(environment: NodeJS.ProcessEnv, directory: string): LoadedConfig {
  const { VORN_CONFIG_DIR: folder, VORN_CONFIG_CONTENT: content } = environment;
  const fill = (source: AgentConfig) => fillPlaceholders(source, environment) as AgentConfig;
  const read = (path: string) => {
    const source = fill(readConfigFile(path));
    const slip = findSlip(source);
    if (slip !== undefined) throw invalidConfig(path, slip);
    for (const [name, ownName] of NAMES_ELSEWHERE) {
      if (name in source) fileProblems.add(`"${name}" in "${path}" has no effect.`, `It is called "${ownName}" here.`);
    }
    for (const [name, command] of Object.entries(source.command ?? {})) {
      if (isRecord(command) && typeof command.template === 'string') continue;
      fileProblems.add(`The command "${name}" in "${path}" is left out.`, 'It has no text as its "template".');
      Reflect.deleteProperty(source.command!, name);
    }
    return source;
  };
  const ofProject = read(projectPlace(environment, directory).file);
  const own = [read(userPlace(environment).file), ofProject];
  const ofProgram = [
    folder ? read(join(folder, 'vorn.jsonc')) : {},
    content ? fill(JSON.parse(content) as AgentConfig) : {},
  ];
  const all = [...own, ...ofProgram];
  const plugin = all.flatMap((source) => source.plugin ?? []);
  const rulesOf = (sources: AgentConfig[]) => sources.flatMap(({ permission }) => rulesOfConfig(permission));
  return {
    ofProject,
    merged: { ...all.reduce<AgentConfig>((merged, source) => mergeRecords(merged, source), {}), plugin },
    rules: [...rulesOf(own), ...asAdded(rulesOf(ofProgram))],
  };
}

/** Puts variables in the place of `{env:NAME}`, and leaves out `"//"`: so people comment on what is plain JSON. */
function fillPlaceholders(value: unknown, environment: NodeJS.ProcessEnv): unknown {
  if (typeof value === 'string') {
    return value.replace(/\{env:([^}]+)\}/g, (_placeholder, name: string) => environment[name] ?? '');
  }
  if (Array.isArray(value)) return value.map((item) => fillPlaceholders(item, environment));
  if (!isRecord(value)) return value;
  const entries = Object.entries(value).filter(([key]) => key !== '//');
  return Object.fromEntries(entries.map(([key, item]) => [key, fillPlaceholders(item, environment)]));
}

function mergeRecords(base: Record<string, unknown>, over: Record<string, unknown>): Record<string, unknown> {
  const merged = Object.entries(over).map(([key, value]) => {
    const existing = Object.hasOwn(base, key) ? base[key] : undefined;
    return [key, isRecord(existing) && isRecord(value) ? mergeRecords(existing, value) : value];
  });
  return { ...base, ...Object.fromEntries(merged) } as Record<string, unknown>;
}
