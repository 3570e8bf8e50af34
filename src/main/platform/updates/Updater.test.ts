/*
 * Drives the updater through its public methods with fake timers, a feed held in memory and, for
 * the self-updating way, a fake platform updater and mirror. Tests put documents under their
 * addresses, run a check or let the clock advance, and compare the resulting state and the
 * sequence of statuses. The feed object is read at request time, so a test can change it between
 * two checks. Events of the platform updater go through a table that start fills, so tests that
 * need them start the updater before checking.
 */
import type { PlatformUpdater } from '@vorn/desktop-shell/updates';
import type { UpdaterState } from '@vorn/kernel';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SquirrelFeedMirror } from './SquirrelFeedMirror';
import { UpdateFeedError } from './UpdateFeedError';
import { Updater, type UpdaterOptions } from './Updater';

const FEED = 'https://updates.example';
const CHANNEL = `${FEED}/vorn-zudovuz/latest`;

// The first check comes after 15 seconds and later ones after ten minutes, so the clock is moved
// by hand.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Later fields win, so a test can switch the track or add a previousVersion.
 */
const notesOf = (version: string, more: object = {}) => ({
  schemaVersion: 1,
  track: 'stable',
  version,
  title: 'News',
  publishedAt: 'today',
  bodyMarkdown: 'New.',
  items: [],
  ...more,
});

const manifestWith = (version: string, ...downloads: object[]) => ({
  schemaVersion: 1,
  track: 'stable',
  version,
  publishedAt: 'today',
  releaseNotesUrl: 'notes',
  downloads,
});

const download = (type: string, url = `${FEED}/program.${type}`) => ({
  platform: 'linux',
  arch: 'x64',
  type,
  fileName: `program.${type}`,
  url,
  size: 1,
  sha256: 'f',
});

/** An updater and the documents that its feed serves, by address; a number refuses with that status. */
function createUpdater(options: Partial<UpdaterOptions> = {}) {
  const documents: Record<string, object | number> = {};
  const logger = { error: vi.fn(), warn: vi.fn(), info: vi.fn(), verbose: vi.fn(), debug: vi.fn(), silly: vi.fn() };
  const fetch = async (url: unknown) => {
    // An address nobody filled answers 404, which is how missing notes arise in these tests.
    const document = documents[String(url)] ?? 404;
    return typeof document === 'number' ? new Response(null, { status: document }) : Response.json(document);
  };
  const updater = new Updater({
    isPackaged: true,
    platform: 'linux',
    arch: 'x64',
    currentVersion: '1.1.0',
    track: 'stable',
    publishUrls: { stable: FEED, preview: FEED },
    way: { packageFormat: 'deb' },
    fetch: fetch as typeof globalThis.fetch,
    restart: () => {},
    persistTrack: () => {},
    logger,
    ...options,
  });
  // Holds what is published after construction; the initial status is not in it.
  const statuses: UpdaterState['status'][] = [];
  updater.onChange(({ status }) => statuses.push(status));
  return { updater, documents, logger, statuses };
}

/** The way by which the program fetches its next version itself, with 1.2.0 in the feed. */
function createFolderWay() {
  // Holds one listener for an event name; a later registration replaces the earlier.
  const listeners: Record<string, (value?: unknown) => void> = {};
  const tell = (event: string, value?: unknown) => listeners[event]?.(value);
  const platformUpdater = {
    on: (event: string, listener: () => void) => void (listeners[event] = listener),
    setFeed: vi.fn(),
    checkForUpdates: vi.fn(async () => {
      // Both events fire before the promise settles, so the check can await the offer that the
      // second one begins.
      tell('update-available');
      tell('update-downloaded', '1.2.0');
    }),
    isReady: vi.fn(() => true),
  };
  const mirror = {
    directory: '/mirror',
    clear: vi.fn(async () => {}),
    prepare: vi.fn<SquirrelFeedMirror['prepare']>(async ({ onDownloadStart }) => {
      onDownloadStart('1.2.0');
      return 'ready';
    }),
  };
  const way = {
    packageFormat: 'folder' as const,
    platformUpdater: platformUpdater as unknown as PlatformUpdater,
    mirror: mirror as unknown as SquirrelFeedMirror,
    // Above the running 1.1.0, so a test can see which of the two reaches the mirror.
    newestInstalled: () => '1.1.5',
  };
  return { way, mirror, platformUpdater, tell };
}

it('fetches the next version by itself, and installs it when nobody objects', async () => {
  const { way, mirror, platformUpdater } = createFolderWay();
  const restart = vi.fn();
  const { updater, documents, statuses } = createUpdater({ way, restart });
  documents[`${CHANNEL}/release-notes/latest.json`] = notesOf('1.2.0', { items: ['x'.repeat(300)] });
  const stop = updater.start();
  await vi.advanceTimersByTimeAsync(15_000);
  // Downloading comes twice: from the mirror's onDownloadStart and from the update-available
  // event.
  expect(statuses).toEqual(['checking', 'downloading', 'downloading', 'downloaded']);
  expect(mirror.prepare.mock.calls[0]?.[0]).toMatchObject({ feedUrl: `${CHANNEL}/linux/x64`, currentVersion: '1.1.5' });
  const offered = updater.state;
  expect(offered).toMatchObject({ downloadedVersion: '1.2.0', message: null });
  // The limit of 220 includes the three dots, which leaves 217 of the 300 letters.
  expect(offered.releaseNotes[0]?.items).toEqual([`${'x'.repeat(217)}...`]);

  // Later checks leave it as it is.
  await vi.advanceTimersByTimeAsync(600_000);
  // The ten minutes bring the periodic check, which is refused while a version is downloaded, so
  // the state is unchanged.
  expect(await updater.install()).toEqual({ accepted: true, state: offered });
  expect(restart).toHaveBeenCalledOnce();
  // The restart is a mock, so the updater lives on with its downloaded status and refuses the
  // change.
  expect(await updater.setTrack('preview')).toMatchObject({
    accepted: false,
    state: { message: 'Finish the current update before changing update tracks.' },
  });

  // Without the version nothing is stopped for it, and it can be fetched again.
  platformUpdater.isReady.mockReturnValue(false);
  const { state } = await updater.install();
  expect(state).toMatchObject({ status: 'error', message: expect.stringContaining('could not be installed') });
  expect(restart).toHaveBeenCalledOnce();
  // The error status lets a check run again, and the fake events lead back to downloaded.
  expect(await updater.check()).toMatchObject({ state: { status: 'downloaded' } });
  stop();
});

it('looks for missing notes of a version until they are there', async () => {
  const { updater, documents } = createUpdater({ way: createFolderWay().way });
  updater.start();
  // The check at 15 seconds and the first retry five seconds later both find nothing. The second
  // retry waits 15 seconds more, so the notes show up at 35 seconds.
  await vi.advanceTimersByTimeAsync(15_000 + 5000);
  documents[`${CHANNEL}/release-notes/1.2.0.json`] = notesOf('1.2.0');
  expect(updater.state.releaseNotes).toEqual([]);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(updater.state.releaseNotes).toHaveLength(1);
  updater.dispose();
});

it.each([
  [
    'the check',
    false,
    new UpdateFeedError('No.', 503),
    'The update check failed. The update server responded with HTTP 503. Try again later.',
  ],
  ['the download', true, new Error('No.'), 'The update could not be downloaded. It will be retried automatically.'],
])('says that %s failed', async (_what, isDownloading, error, message) => {
  const { way, mirror } = createFolderWay();
  const { updater } = createUpdater({ way });
  // The message depends on whether onDownloadStart was called before the error, since that sets
  // the status to downloading.
  mirror.prepare.mockImplementation(async ({ onDownloadStart }) => {
    if (isDownloading) onDownloadStart('1.2.0');
    throw error;
  });
  expect(await updater.check()).toMatchObject({ state: { status: 'error', message } });
});

it('offers a package for the system, and keeps the offer while later checks fail', async () => {
  const { updater, documents, logger } = createUpdater({ isReadOnly: true });
  // It comes first and fits in format and architecture, yet its origin differs from the feed's, so
  // the later deb is offered.
  const foreign = download('deb', 'https://elsewhere.example/program.deb');
  documents[`${CHANNEL}/latest.json`] = manifestWith('1.2.0', foreign, download('rpm'), download('deb'));
  const { state } = await updater.check();
  expect(state).toMatchObject({ status: 'available', availableVersion: '1.2.0', downloadUrl: `${FEED}/program.deb` });
  documents[`${CHANNEL}/latest.json`] = 503;
  await updater.check();
  documents[`${CHANNEL}/latest.json`] = manifestWith('1.3.0');
  await updater.check();
  // The same object, because neither the 503 nor the release without packages publishes anything.
  expect(updater.state).toBe(state);
  expect(logger.warn.mock.calls.map(([text]) => text as string)).toContain(
    'Keeping the offered update: 1.3.0 has no Linux package for x64.',
  );
  // The running version itself is not newer, and that withdraws the offer.
  documents[`${CHANNEL}/latest.json`] = manifestWith('1.1.0');
  expect(await updater.check()).toMatchObject({ state: { status: 'up-to-date', downloadUrl: null } });
});

it('says when there is no package of the right kind', async () => {
  const { updater, documents } = createUpdater({ way: { packageFormat: 'rpm' } });
  documents[`${CHANNEL}/latest.json`] = manifestWith('1.2.0', download('deb'));
  const message = 'Version 1.2.0 has no Linux package for x64 yet. Try again later.';
  expect(await updater.check()).toMatchObject({ state: { status: 'error', message } });
});

// The last chain names versions from 1.12.0 down to 1.2.0 without reaching the running 1.1.0; the
// sixth, 1.7.0, is the last one taken.
it.each([
  ['since the running one', { '1.3.0': '1.2.0', '1.2.0': '1.1.0' }, ['1.3.0', '1.2.0']],
  ['once, however they name each other', { '1.3.0': '1.2.0', '1.2.0': '1.3.0' }, ['1.3.0', '1.2.0']],
  [
    'but no more than six',
    Object.fromEntries(Array.from({ length: 10 }, (_, index) => [`1.${12 - index}.0`, `1.${11 - index}.0`])),
    ['1.12.0', '1.11.0', '1.10.0', '1.9.0', '1.8.0', '1.7.0'],
  ],
])('shows whoever gets previews what is new in all versions, %s', async (_what, chain, versions) => {
  const { way, platformUpdater, tell } = createFolderWay();
  const { updater, documents } = createUpdater({ way, track: 'preview' });
  const channel = `${FEED}/vorn-zudovuz/preview/release-notes`;
  for (const [version, previousVersion] of Object.entries(chain)) {
    documents[`${channel}/${version}.json`] = notesOf(version, { track: 'preview', previousVersion });
  }
  // Names the version outright, so its notes are looked up by version; this feed has no
  // latest.json.
  platformUpdater.checkForUpdates.mockImplementation(async () => tell('update-downloaded', versions[0]));
  const stop = updater.start();
  await updater.check();
  await vi.waitFor(() => expect(updater.state.status).toBe('downloaded'));
  expect(updater.state.releaseNotes.map(({ version }) => version)).toEqual(versions);
  stop();
});

it('changes the track, and looks there at once', async () => {
  const persistTrack = vi.fn();
  const { updater, statuses } = createUpdater({ persistTrack });
  expect(await updater.setTrack('preview')).toMatchObject({ accepted: true, state: { track: 'preview' } });
  expect(persistTrack).toHaveBeenCalledExactlyOnceWith('preview');
  // Idle is the track change itself. The check that follows finds no manifest, and the 404 makes
  // it an error.
  expect(statuses).toEqual(['idle', 'checking', 'error']);
  expect(await updater.setTrack('preview')).toMatchObject({ accepted: false });
});

// The third case needs the folder way: a deb or rpm copy is not disabled by a read-only folder.
it.each([
  [{ isPackaged: false }, 'Update checks run only in packaged builds.'],
  [{ publishUrls: { preview: FEED } }, 'Stable updates are not configured for this build.'],
  [{ isReadOnly: true, way: createFolderWay().way }, "This copy can't update itself: its folder is read-only."],
])('rests with %j', async (options, message) => {
  const { updater } = createUpdater(options);
  expect(updater.state).toMatchObject({ enabled: false, status: 'disabled', message });
  expect(await updater.check()).toMatchObject({ accepted: false });
});
