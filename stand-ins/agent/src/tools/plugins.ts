/** What a plugin of the agent may do before a tool runs: look at the arguments, and change them. */
type Hooks = {
  'tool.execute.before'?: (
    call: { tool: string; sessionID: string; callID: string },
    output: { args: Record<string, unknown> },
  ) => unknown;
};
type PluginModule = { default?: { id?: string; server?: () => Hooks | Promise<Hooks> } };

export type Plugins = {
  beforeTool: (tool: string, sessionID: string, callID: string, args: Record<string, unknown>) => Promise<object>;
};

/** Loads the plugins when the first tool runs. One that fails to load is left out. */
export function createPlugins(listUrls: () => string[]): Plugins {
  let loading: Promise<Hooks[]> | undefined;
  const load = async (url: string): Promise<Hooks[]> => {
    try {
      const { default: plugin } = (await import(/* @vite-ignore */ url)) as PluginModule;
      return plugin?.server ? [await plugin.server()] : [];
    } catch (error) {
      console.error(`The plugin ${url} could not be loaded:`, error);
      return [];
    }
  };
  return {
    beforeTool: async (tool, sessionID, callID, args) => {
      loading ??= Promise.all(listUrls().map(load)).then((lists) => lists.flat());
      const output = { args: structuredClone(args) };
      for (const hooks of await loading) await hooks['tool.execute.before']?.({ tool, sessionID, callID }, output);
      return output.args;
    },
  };
}
