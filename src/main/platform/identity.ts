import { chmodSync, existsSync, mkdirSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';

export type AppEnvironment = 'development' | 'preview' | 'stable';
type PlatformName = 'mac' | 'windows' | 'linux';

export interface AppIdentity {
  environment: AppEnvironment;
  appBundleId: string;
  executableName: string;
  productName: string;
  setupExecutableName: string;
  squirrelName: string;
  userDataName: string;
  windowsAppUserModelId: string;
}

const BUNDLE_ID = 'example.vorn.zudovuz';

const NAMES: Record<AppEnvironment, { productName: string; userDataName: string; legacyUserDataNames: string[] }> = {
  stable: {
    productName: 'Vorn',
    userDataName: 'Vorn Zudovuz',
    legacyUserDataNames: ['Fernhold Agentic Zudovuz'],
  },
  preview: {
    productName: 'Vorn Preview',
    userDataName: 'Vorn Zudovuz Preview',
    legacyUserDataNames: [
      'Fernhold Agentic Zudovuz Canary',
      'Fernhold Agentic Zudovuz Staging',
      'Fernhold Agentic Zudovuz',
      'Vorn Preview',
    ],
  },
  development: {
    productName: 'Vorn Dev',
    userDataName: 'Vorn Zudovuz Dev',
    legacyUserDataNames: ['Fernhold Agentic Zudovuz Dev', 'Vorn Dev'],
  },
};

export function resolveAppIdentity(environment: AppEnvironment): AppIdentity {
  const { productName, userDataName } = NAMES[environment];
  const isDevelopment = environment === 'development';
  const executableName = isDevelopment ? 'vorn-desktop-dev' : 'vorn-zudovuz';
  const squirrelName = isDevelopment ? 'VornZudovuzDev' : 'VornZudovuz';
  return {
    environment,
    appBundleId: isDevelopment ? `${BUNDLE_ID}.dev` : BUNDLE_ID,
    executableName,
    productName,
    setupExecutableName: `${productName.replaceAll(' ', '-')}-Setup.exe`,
    squirrelName,
    userDataName,
    windowsAppUserModelId: `com.squirrel.${squirrelName}.${isDevelopment ? executableName : 'vorn-desktop'}`,
  };
}

export function platformName(): PlatformName {
  if (process.platform === 'darwin') return 'mac';
  return process.platform === 'win32' ? 'windows' : 'linux';
}

/** The operating system's folder for the data of programs. */
function applicationDataFolder(): string {
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  if (process.platform === 'win32') return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
}

/** The folder named by `--user-data-dir`, in either of its two forms. */
function folderOfSwitch(args: string[]): string | undefined {
  const index = args.findIndex((arg) => arg === '--user-data-dir' || arg.startsWith('--user-data-dir='));
  const given = args[index]?.includes('=') ? args[index].slice(args[index].indexOf('=') + 1) : args[index + 1];
  return index >= 0 && given ? resolve(given) : undefined;
}

export const userDataFolderOf = (
  environment: AppEnvironment,
  args: string[],
  parent: string = applicationDataFolder(),
): string => folderOfSwitch(args) ?? join(parent, NAMES[environment].userDataName);

/** Finds the user-data folder, moving one of an earlier product name into place, and makes sure that it exists. */
export function prepareUserDataFolder(
  environment: AppEnvironment,
  args: string[] = process.argv.slice(2),
  parent: string = applicationDataFolder(),
): string {
  const folder = userDataFolderOf(environment, args, parent);
  if (!folderOfSwitch(args) && !existsSync(folder)) {
    const { legacyUserDataNames } = NAMES[environment];
    const legacy = legacyUserDataNames.map((name) => join(parent, name)).find((path) => existsSync(path));
    if (legacy) renameSync(legacy, folder);
  }
  makeFolder(folder);
  closeToOthers(folder);
  keepOutOfGit(folder);
  return folder;
}

/** Where nothing can be made although the folder is there, as in `/proc`, Node.js would try `recursive` for ever. */
function makeFolder(folder: string): void {
  if (existsSync(folder)) return;
  makeFolder(dirname(folder));
  try {
    mkdirSync(folder, { mode: 0o700 });
  } catch (error) {
    // Another start was quicker.
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  }
}

/**
 * The folder may lie in a project, of which neither a commit nor a revert is to take cookies and chats. In `chats` the
 * agent works where there is no workspace, and it finds no files that git ignores.
 */
function keepOutOfGit(folder: string): void {
  // What else lies in a repository is the person's.
  if (existsSync(join(folder, '.git'))) return;
  try {
    writeFileSync(join(folder, '.gitignore'), '/*\n!/chats/\n', { flag: 'wx' });
  } catch {
    // There is one already, or the start itself finds out what is wrong with the folder.
  }
}

/** A folder that was there before may be open to everyone. One that is meant to be shared, such as `/tmp`, stays so. */
function closeToOthers(folder: string): void {
  const { uid, mode } = statSync(folder);
  const isShared = (mode & 0o1000) !== 0;
  if (uid === process.getuid?.() && !isShared) chmodSync(folder, 0o700);
}
