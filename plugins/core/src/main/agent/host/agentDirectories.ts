import { mkdir, rename } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { type Logger, messageOf } from '@vorn/kernel';
import { exists, isFile } from '@vorn/kernel/files';
import type { UserConfigFile } from '../../../contracts';

/** Below the core plugin's storage folder. */
export function agentDirectories(storageFolder: string) {
  const stateDirectory = join(storageFolder, 'agent');
  const runtimeDirectory = join(stateDirectory, 'runtime');
  const configDirectory = join(runtimeDirectory, 'config', 'vorn');
  return {
    stateDirectory,
    runtimeDirectory,
    /** The configuration that this program keeps for the agent, beside the user's own. */
    configDirectory,
    skillsDirectory: join(configDirectory, 'skills'),
    managedPluginDirectory: join(runtimeDirectory, 'vorn-plugins'),
  };
}

export type AgentDirectories = ReturnType<typeof agentDirectories>;

/** The agent once was a plugin of its own. */
export async function adoptLegacyAgentStorage(storageFolder: string, logger: Pick<Logger, 'warn'>): Promise<void> {
  const earlier = join(dirname(storageFolder), 'vorn.agent');
  const current = join(storageFolder, 'agent');
  try {
    if ((await exists(current)) || !(await exists(join(earlier, 'runtime')))) return;
    await mkdir(storageFolder, { recursive: true });
    await rename(earlier, current);
  } catch (error) {
    logger.warn(`Could not adopt vorn.agent's storage: ${messageOf(error)}`);
  }
}

const USER_CONFIG_NAMES = ['vorn.jsonc', 'vorn.json', 'vazureza.jsonc', 'vazureza.json', 'config.json'];

export const userConfigDirectory = (): string =>
  join(process.env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'vorn');

/** The configuration that the user keeps for the agent, or where it would be. */
export async function findUserConfigFile(folder: string): Promise<UserConfigFile> {
  for (const name of USER_CONFIG_NAMES) {
    const path = join(folder, name);
    if (await isFile(path)) return { path, exists: true };
  }
  return { path: join(folder, 'vorn.jsonc'), exists: false };
}
