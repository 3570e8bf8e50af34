/*
 * Puts the updater together from the facts of the installation, the stored preferences and the
 * outcome of the last trial. A failed trial is logged first, and its description goes on as the
 * problem that the updater carries. wayOf then reads how the program was installed: a deb or rpm
 * needs no more than its format, while a program folder brings its own platform updater, feed
 * mirror and check of the newest version. confirmVersion stands apart and belongs after the start,
 * once the program shows.
 */
import { accessSync, constants, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { FolderUpdater } from '@vorn/desktop-shell/updates';
import { type FailedVersion, passTrial, ProgramFolder } from '@vorn/desktop-shell/updates/trial';
import { gt } from 'semver';
import { installation } from '../../installation';
import { resolveAppIdentity } from '../identity';
import { scopedLogger } from '../logger';
import type { PreferencesStore } from '../stores/PreferencesStore';
import { SquirrelFeedMirror } from './SquirrelFeedMirror';
import { Updater, type UpdateWay } from './Updater';

interface UpdaterParts {
  userDataFolder: string;
  preferences: PreferencesStore;
  fetch: typeof fetch;
  restart: () => void;
  /** The version that was tried just before, and could not start. */
  failedUpdate: FailedVersion | undefined;
}

/** The updater of this copy of the program. */
export function createUpdater({ userDataFolder, preferences, fetch, restart, failedUpdate }: UpdaterParts): Updater {
  const logger = scopedLogger('updates');
  // Stays undefined without a failed version, so that nothing is logged and the updater gets no
  // problem.
  const failure = failedUpdate && describeFailure(failedUpdate);
  if (failure) logger.error(failure.description, failure.detail);
  const { version, isPackaged, updateUrls, programFolder } = installation;
  return new Updater({
    isPackaged,
    platform: process.platform,
    arch: process.arch,
    currentVersion: version,
    track: preferences.getReleaseTrack('stable'),
    publishUrls: updateUrls,
    way: wayOf(userDataFolder, fetch),
    isReadOnly: programFolder !== undefined && ![programFolder, join(programFolder, 'versions')].every(isWritable),
    problem: failure?.description,
    fetch,
    restart,
    persistTrack: (track) => preferences.setReleaseTrack(track),
    logger,
  });
}

/** What the person is told when the program went back to the version before. */
export const describeFailure = ({ version, reason }: FailedVersion) => ({
  description: `Version ${version} could not start, so ${installation.version} runs again.`,
  detail: reason,
});

/** To be called when the program shows: this version may be there on trial. */
export async function confirmVersion(): Promise<void> {
  const { programFolder, version } = installation;
  // Without a program folder there is no trial to pass. With one, a failure of the trial's end is
  // logged and goes no further, so a caller that awaits this does not fail with it.
  if (programFolder === undefined) return;
  await passTrial(new ProgramFolder(programFolder), version).catch((error: unknown) =>
    scopedLogger('updates').error('What is left of earlier versions cannot be put in order', error),
  );
}

/** How the program came onto this computer decides, and not which system that has. */
function wayOf(userDataFolder: string, fetch: typeof globalThis.fetch): UpdateWay {
  const { version, programFolder, updateKey = '' } = installation;
  const packageFormat = readPackageFormat();
  // Both conditions must hold for the folder way. Otherwise only 'rpm' gives rpm: a format file
  // that is missing, or names something else, counts as deb.
  if (programFolder === undefined || packageFormat !== 'folder') {
    return { packageFormat: packageFormat === 'rpm' ? 'rpm' : 'deb' };
  }
  const program = new ProgramFolder(programFolder);
  return {
    packageFormat,
    platformUpdater: new FolderUpdater(program, updateKey),
    mirror: new SquirrelFeedMirror({
      directory: join(userDataFolder, 'squirrel-feed'),
      packageName: resolveAppIdentity('stable').squirrelName,
      fetch,
    }),
    // A newer version that failed counts as installed. With 1.2.0 running, a failed 1.3.0 gives
    // 1.3.0, but a failed 1.1.0 gives 1.2.0. The record is read at each call, so a later change to
    // it is seen.
    newestInstalled: () => {
      const failed = program.read('failed');
      return failed !== undefined && gt(failed, version) ? failed : version;
    },
  };
}

function readPackageFormat(): string | undefined {
  try {
    // The trim matters, because wayOf compares the whole text and a line end after 'folder' would
    // make it another format.
    return readFileSync(join(installation.resourcesFolder, 'package-format'), 'utf8').trim();
  } catch {
    return undefined;
  }
}

/**
 * Turns the throw of accessSync into an answer. A folder that does not exist counts as not
 * writable too, so a missing 'versions' folder makes the updater read-only.
 */
function isWritable(folder: string): boolean {
  try {
    accessSync(folder, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}
