/*
 * Turns updater states and release notes into the words and lists that the update views show.
 * These are plain functions of their arguments, without hooks or side effects. `offeredVersion`
 * and `awaitedStableVersion` settle which version is meant, and the status text builds on both.
 * `noteBody` decides what counts as content, and `notesWithContent` filters by it.
 */
import type { ReleaseNote, UpdaterState } from '@vorn/kernel';

type Offer = Pick<UpdaterState, 'availableVersion' | 'downloadedVersion'>;

/**
 * A downloaded version goes before an available one: with 1.2.3 downloaded and 1.3.0 available,
 * the answer is 1.2.3.
 */
export const offeredVersion = ({ downloadedVersion, availableVersion }: Offer): string | null =>
  downloadedVersion ?? availableVersion;

export const availableLabel = ({ availableVersion }: Offer): string =>
  availableVersion ? `Version ${availableVersion} is available to download` : 'An update is available to download';

export const readyLabel = ({ downloadedVersion }: Offer): string =>
  downloadedVersion ? `Update ${downloadedVersion} ready to install` : 'Update ready to install';

/** The stable release that a preview build waits for after its user went back to the stable track. */
export function awaitedStableVersion(state: UpdaterState): string | undefined {
  const { enabled, track, installedTrack, status, currentVersion } = state;
  // In these states the status line has something else to say, so no stable release is announced
  // as awaited.
  const isOffering = ['error', 'downloading', 'downloaded', 'available'].includes(status);
  if (!enabled || track !== 'stable' || installedTrack !== 'preview' || isOffering || offeredVersion(state)) {
    return undefined;
  }
  // Everything from the first hyphen on is cut: 1.3.0-preview.2 waits for 1.3.0. An empty result
  // becomes undefined.
  return currentVersion.split('-')[0] || undefined;
}

export function updateStatusText(state: UpdaterState): string {
  const version = offeredVersion(state);
  switch (state.status) {
    case 'disabled':
    case 'error':
      // The updater's own message is preferred; the fixed sentence only fills in when it is null.
      return state.message ?? 'Updates are unavailable.';
    case 'checking':
      return 'Checking for a newer version…';
    case 'downloading':
      return version ? `Downloading version ${version}…` : 'Downloading update…';
    case 'downloaded':
      return version ? `Version ${version} is ready to install.` : 'An update is ready to install.';
    case 'available':
      return `${availableLabel(state)}.`;
    case 'up-to-date': {
      // Being up to date has two meanings: a preview build on the stable track has to wait for its
      // stable release, other builds are simply current.
      const stable = awaitedStableVersion(state);
      return stable ? `Waiting for Stable ${stable} or later.` : "You're up to date.";
    }
    case 'idle':
      return 'Current version of the application.';
  }
}

const WINDOWS_NOTE =
  'On Windows, the app may remain closed for several minutes while the update installs, and no installer window may appear. It will reopen automatically when installation finishes.';

/** What the person is asked before the program closes to install an update. */
export function describeInstallUpdate(state: Offer, platform: string) {
  const version = offeredVersion(state);
  return {
    title: `Install update${version ? ` ${version}` : ''} and restart Vorn Zudovuz?`,
    description: "Any running sessions will be interrupted. Make sure you're ready before continuing.",
    note: /win/i.test(platform) ? WINDOWS_NOTE : undefined,
  };
}

/**
 * Matches a line that begins with the bold words, in any letter case and after leading spaces; the
 * same words further along a line don't count.
 */
const CHANGELOG_LINE = /^\s*\*\*full changelog\*\*:/i;

export const noteBody = ({ bodyMarkdown }: Pick<ReleaseNote, 'bodyMarkdown'>): string =>
  bodyMarkdown
    .split('\n')
    .filter((line) => !CHANGELOG_LINE.test(line))
    .join('\n')
    .trim();

/**
 * Items alone are enough. Without them the body must still hold text once its changelog lines and
 * outer blanks are gone.
 */
export const notesWithContent = (notes: readonly ReleaseNote[]): ReleaseNote[] =>
  notes.filter((note) => note.items.length > 0 || noteBody(note) !== '');
