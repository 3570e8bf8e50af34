import { type PermissionRule, toolPermissionName } from '@vorn/plugin-core/contracts';

/** The agent's name for one of the plugin's tools, which is also the permission that guards it. */
export const condaToolPermission = (tool: string): string => toolPermissionName(`vorn.environments/${tool}`);

const SUBCOMMANDS = 'install,create,update,upgrade,remove,uninstall,env create,env update,env remove'.split(',');

/** How the commands begin that change environments from a shell. */
export function condaCliCommands(): string[] {
  return ['conda', 'mamba', 'micromamba'].flatMap((program) =>
    SUBCOMMANDS.map((subcommand) => `${program} ${subcommand}`),
  );
}

/** Has the agent ask before it runs one of them, wherever it stands in a line. */
export function condaCliPermissions(): PermissionRule[] {
  return condaCliCommands().map((command) => ({ permission: 'bash', pattern: `*${command}*`, action: 'ask' }));
}
