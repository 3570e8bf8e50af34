import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** The release that is packaged, for each machine on which it runs. */
const TARGETS = [
  { folder: 'darwin-arm64', platform: 'darwin', arch: 'arm64', executable: 'runtimed' },
  { folder: 'darwin-x64', platform: 'darwin', arch: 'x64', executable: 'runtimed' },
  { folder: 'linux-x64', platform: 'linux', arch: 'x64', executable: 'runtimed' },
  { folder: 'linux-arm64', platform: 'linux', arch: 'arm64', executable: 'runtimed' },
  { folder: 'win32-arm64', platform: 'win32', arch: 'arm64', executable: 'runtimed.exe' },
  { folder: 'win32-x64', platform: 'win32', arch: 'x64', executable: 'runtimed.exe' },
] as const;

export interface PackagedRuntimed {
  executablePath: string;
  /** Of the executable, as the build wrote it beside it. A runtime that runs already is known by this. */
  sha256: string;
}

/** The notebook runtime that is packaged for this machine, if there is one. */
export function packagedRuntimed(resources: string): PackagedRuntimed | undefined {
  const target = TARGETS.find(({ platform, arch }) => platform === process.platform && arch === process.arch);
  if (!target) return undefined;
  const executablePath = join(resources, target.folder, target.executable);
  if (!existsSync(executablePath)) return undefined;
  const { sha256 } = JSON.parse(readFileSync(join(dirname(executablePath), 'release.json'), 'utf8')) as {
    sha256: string;
  };
  return { executablePath, sha256 };
}
