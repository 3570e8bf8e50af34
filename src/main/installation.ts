import { readFileSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { version } from '../../package.json';

/** What a packaged program was built with. */
interface BuildSettings {
  version: string;
  /** Where the next versions are published, by release track. */
  updateUrls?: { stable?: string; preview?: string };
  /** Proves that they come from the same maker: an Ed25519 key, as DER in Base64. */
  updateKey?: string;
  crashReportUrl?: string;
}

/** The folder that holds `main` and `window` as they were built. */
const builtFolder = dirname(dirname(fileURLToPath(import.meta.url)));

/** They lie beside the packaged program, and only there. */
function readBuildSettings(): BuildSettings | undefined {
  try {
    return JSON.parse(readFileSync(join(builtFolder, 'packaged'), 'utf8')) as BuildSettings;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

const settings = readBuildSettings();
const { UPDATE_PUBLISH_URL: updateUrl, VORN_CRASH_REPORT_URL: crashReportUrl } = process.env;

/** Holds this version and others, and the starter, which runs one of them. */
const programFolder = settings && dirname(dirname(builtFolder));

const rendererRoot = join(builtFolder, 'window');

/** Where this program lies and what it was built as. The environment may name other services than the build does. */
export const installation = {
  version: settings?.version ?? version,
  isPackaged: settings !== undefined,
  updateUrls: updateUrl ? { stable: updateUrl, preview: updateUrl } : (settings?.updateUrls ?? {}),
  updateKey: settings?.updateKey,
  /** Without it nothing is reported. */
  crashReportUrl: crashReportUrl || settings?.crashReportUrl,
  programFolder,
  /** Starts the program, in the version that is current then. */
  command: programFolder
    ? [process.execPath, join(programFolder, 'vorn-zudovuz')]
    : [process.execPath, ...process.execArgv, process.argv[1] ?? ''],
  rendererRoot,
  /** Changes whenever the window pages are built anew. */
  rendererBuild: String(statSync(join(rendererRoot, 'index.html'), { throwIfNoEntry: false })?.mtimeMs ?? 0),
  /** The files that plugins bring along, of all plugins in one folder. */
  resourcesFolder: join(builtFolder, 'resources'),
};
