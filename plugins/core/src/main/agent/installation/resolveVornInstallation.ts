import { existsSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { KernelError } from '@vorn/kernel';

/** The version that the packaged programs have, all of them. */
export const AGENT_VERSION = '7.8.40';

const cliTargets = [
  { folder: 'darwin-arm64', platform: 'darwin', arch: 'arm64', executable: 'vorn' },
  { folder: 'windows-arm64', platform: 'win32', arch: 'arm64', executable: 'vorn.exe' },
  { folder: 'windows-x64-baseline', platform: 'win32', arch: 'x64', executable: 'vorn.exe' },
  { folder: 'linux-x64-baseline', platform: 'linux', arch: 'x64', executable: 'vorn' },
  { folder: 'linux-arm64', platform: 'linux', arch: 'arm64', executable: 'vorn' },
] as const;

const cliTargetFor = (platform: string, arch: string) =>
  cliTargets.find((target) => target.platform === platform && target.arch === arch);

export interface VornInstallation {
  executablePath: string;
  /** The grammars that the agent parses source code with. */
  treeSitterWasmDirectory: string;
  /** The user named the executable, so its version is their affair. */
  custom: boolean;
}

interface Machine {
  environment?: NodeJS.ProcessEnv;
  platform?: string;
  arch?: string;
}

const besideExecutable = (executablePath: string, custom: boolean): VornInstallation => ({
  executablePath,
  treeSitterWasmDirectory: join(dirname(executablePath), 'tree-sitter'),
  custom,
});

/** The agent's executable: the one that the environment names, else the packaged one for this machine. */
export function resolveVornInstallation(
  resourceRoots: readonly string[],
  { environment = process.env, platform = process.platform, arch = process.arch }: Machine = {},
): VornInstallation {
  const target = cliTargetFor(platform, arch);
  if (!target) throw new Error(`Vorn CLI is not configured for ${platform}/${arch}.`);
  const chosen = environment.VORN_CODE_CLI_PATH?.trim();
  if (chosen) return besideExecutable(resolve(chosen), true);
  const packaged = resourceRoots.map((root) => join(root, target.folder, 'bin', target.executable)).find(existsSync);
  if (packaged) return besideExecutable(packaged, false);
  throw new KernelError(
    'UNAVAILABLE',
    'Bundled Vorn CLI is missing from the configured resource roots. Run "npm start", which builds it.',
  );
}
