import { delimiter, isAbsolute } from 'node:path';

/** The key of the program's own server for local models. */
const OWN_KEY = 'FERNHOLD_LOCAL_LLAMA_API_KEY';

/** What programs that the agent starts get to see: everything but its own settings, which hold passwords. */
export function childEnvironment(): Record<string, string> {
  const {
    XDG_STATE_HOME: state,
    VORN_CONFIG_DIR: config,
    VORN_NODE_OPTIONS: nodeOptions,
    PATH: path = '',
  } = process.env;
  // The program gives the agent a state folder beside its settings. Others keep theirs where they always do.
  const isOwnState = state && config?.startsWith(`${state}/`);
  const kept = Object.entries(process.env).filter(
    ([name]) => !name.startsWith('VORN_') && name !== OWN_KEY && !(isOwnState && name === 'XDG_STATE_HOME'),
  );
  // In "/usr/bin:" the second folder is the one that is open: what lies there would run as `rg` where that is missing.
  const folders = path.split(delimiter).filter((folder) => isAbsolute(folder));
  return {
    ...Object.fromEntries(kept),
    // The program keeps them from the agent itself.
    ...(nodeOptions && { NODE_OPTIONS: nodeOptions }),
    PATH: folders.join(delimiter),
  } as Record<string, string>;
}
