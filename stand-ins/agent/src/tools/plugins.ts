import { fileProblems } from '../sessions/fileProblems';
import type { PermissionNeed, Tool, ToolResult } from './tool';

/** A tool that a plugin brings. It asks for permission itself, with details of its own. */
type PluginTool = Pick<Tool, 'description' | 'parameters'> & {
  execute: (
    args: Record<string, unknown>,
    context: {
      sessionID: string;
      directory: string;
      abort: AbortSignal;
      ask: (need: PermissionNeed) => Promise<unknown>;
    },
  ) => Promise<ToolResult>;
};

/** What a plugin of the agent may do: bring tools, and before one runs look at its arguments and change them. */
type Hooks = {
  tool?: Record<string, PluginTool>;
  'tool.execute.before'?: (
    call: { tool: string; sessionID: string; callID: string },
    output: { args: Record<string, unknown> },
  ) => unknown;
};
type PluginModule = { default?: { id?: string; server?: () => Hooks | undefined | Promise<Hooks | undefined> } };

export type Plugins = {
  tools: () => Promise<Tool[]>;
  beforeTool: (tool: string, sessionID: string, callID: string, args: Record<string, unknown>) => Promise<object>;
};

/** Loads the plugins with the first turn. One that fails to load is left out, and the person hears of it. */
export function createPlugins(listUrls: () => string[]): Plugins {
  let loading: Promise<Hooks[]> | undefined;
  const load = async (url: string): Promise<Hooks[]> => {
    try {
      const { default: plugin } = (await import(/* @vite-ignore */ url)) as PluginModule;
      if (!plugin?.server) throw new Error('It has no "export default { server: () => … }".');
      return [(await plugin.server()) ?? {}];
    } catch (error) {
      fileProblems.add(`The agent works without the plugin "${url}": it can't be loaded.`, error);
      return [];
    }
  };
  const loaded = () => (loading ??= Promise.all(listUrls().map(load)).then((lists) => lists.flat()));
  return {
    tools: async () =>
      (await loaded()).flatMap(({ tool = {} }) => Object.entries(tool).map(([name, own]) => toolOf(name, own))),
    beforeTool: async (tool, sessionID, callID, args) => {
      const output = { args: structuredClone(args) };
      for (const hooks of await loaded()) await hooks['tool.execute.before']?.({ tool, sessionID, callID }, output);
      return output.args;
    },
  };
}

const toolOf = (name: string, { description, parameters, execute }: PluginTool): Tool => ({
  name,
  description,
  parameters,
  permission: name,
  takesTurns: true,
  run: (args, { sessionID, directory, signal, require }) =>
    execute(args, { sessionID, directory, abort: signal, ask: require }),
});
