/*
 * Holds the update state that the program shows and moves it by periodic checks and by the
 * person's requests. A check takes one of two paths: a copy in its own folder mirrors the package
 * locally and hands it to the platform updater, whose events carry the state on to downloaded; a
 * deb or rpm copy compares the manifest's version and offers a link. State changes pass through
 * one publishing method, which tells the listeners and does nothing after disposal. For the folder
 * way start must come before the first check, since it connects the events.
 */
import type { PlatformUpdater } from '@vorn/desktop-shell/updates';
import { Listeners, type UpdateResult, type UpdaterState } from '@vorn/kernel';
import type { Logger } from '../logger';
import type { ReleaseTrack } from '../stores/PreferencesStore';
import { updateFeedUrl } from './feedAddresses';
import type { ReleaseManifest, ReleaseNotesDocument } from './feedDocuments';
import { ReleaseDocuments } from './ReleaseDocuments';
import type { SquirrelFeedMirror } from './SquirrelFeedMirror';
import { UpdateFeedError } from './UpdateFeedError';

const FIRST_CHECK_MS = 15_000;
const CHECK_EVERY_MS = 600_000;
/**
 * The last wait repeats: attempts 0 to 5 take these in turn, and attempt 6 waits 300,000 ms again.
 */
const NOTES_RETRY_MS = [5000, 15_000, 30_000, 60_000, 120_000, 300_000];

/** How this copy of the program gets its next version. */
export type UpdateWay =
  /** The person downloads a package for the system's own tools. */
  | { packageFormat: 'deb' | 'rpm' }
  /** The program fetches it and puts it in place. */
  | {
      packageFormat: 'folder';
      platformUpdater: PlatformUpdater;
      mirror: SquirrelFeedMirror;
      /** The newest version that was ever installed: one that could not start is not fetched again. */
      newestInstalled: () => string;
    };

export interface UpdaterOptions {
  isPackaged: boolean;
  platform: string;
  arch: string;
  currentVersion: string;
  track: ReleaseTrack;
  publishUrls: Partial<Record<ReleaseTrack, string | undefined>>;
  way: UpdateWay;
  /** Nothing can be put into the program's folder. */
  isReadOnly?: boolean;
  /** What became of an update just before this start. */
  problem?: string | undefined;
  fetch: typeof fetch;
  /** Ends the program and starts it anew. */
  restart: () => void;
  persistTrack: (track: ReleaseTrack) => void;
  logger: Logger;
}

/** Keeps the program up to date on its release track. */
export class Updater {
  readonly #options: UpdaterOptions;
  readonly #documents: ReleaseDocuments;
  /**
   * Its signal ends the requests and also serves as the mark that the updater is disposed.
   */
  readonly #disposal = new AbortController();
  readonly #listeners = new Listeners<[state: UpdaterState]>();
  readonly #timers = new Set<NodeJS.Timeout>();
  #state: UpdaterState & { track: ReleaseTrack };
  /** The check that runs. Results of one that was cancelled are dropped. */
  #check: { cancellation: AbortController; isBackground: boolean } | undefined;
  /** Those of the version that is being fetched. */
  #expectedNotes: ReleaseNotesDocument | undefined;
  #notesRetry: NodeJS.Timeout | undefined;
  /** Settles when the version that was put in place is offered, with its notes. */
  #offering: Promise<void> | undefined;

  constructor(options: UpdaterOptions) {
    this.#options = options;
    const { publishUrls, fetch, logger, track, currentVersion, problem } = options;
    this.#documents = new ReleaseDocuments({ publishUrls, fetch, logger, signal: this.#disposal.signal });
    const reason = this.#disablingReason(track);
    // A problem from before the start shows as an error but leaves updates enabled, and an error
    // status doesn't hold back the next check.
    this.#state = {
      enabled: reason === null,
      status: reason === null ? (problem ? 'error' : 'idle') : 'disabled',
      track,
      installedTrack: 'stable',
      currentVersion,
      availableVersion: null,
      downloadedVersion: null,
      downloadUrl: null,
      releaseNotes: [],
      checkedAt: null,
      message: reason ?? problem ?? null,
    };
  }

  get state(): UpdaterState & { track: ReleaseTrack } {
    return this.#state;
  }

  onChange(listener: (state: UpdaterState) => void): () => void {
    return this.#listeners.add(listener);
  }

  /** Answers how to stop. */
  start(): () => void {
    if (!this.#state.enabled) {
      this.#options.logger.info(this.#state.message ?? 'Updates are disabled.');
      return () => this.dispose();
    }
    // Connected before a timer can start a check, so its events find their listeners.
    this.#followPlatformUpdater();
    const check = () => void this.check();
    // Unref keeps the timers from holding the process open.
    this.#timers.add(setTimeout(check, FIRST_CHECK_MS).unref());
    this.#timers.add(setInterval(check, CHECK_EVERY_MS).unref());
    return () => this.dispose();
  }

  dispose(): void {
    this.#disposal.abort();
    // Node.js clears both kinds in the same way.
    for (const timer of [...this.#timers, this.#notesRetry]) clearTimeout(timer);
  }

  /**
   * Accepted means that a check ran, not that it succeeded; failures are in the state or the log.
   * While a version is downloading or downloaded no check starts, so a later one can't disturb it.
   */
  async check(): Promise<UpdateResult> {
    const { enabled, status } = this.#state;
    if (!enabled || this.#isDisposed || this.#check || status === 'downloading' || status === 'downloaded') {
      return this.#answer(false);
    }
    // With an offer on show the check runs in the background: the status stays available, and a
    // failure goes to the log instead of the state.
    const check = { cancellation: new AbortController(), isBackground: status === 'available' };
    this.#check = check;
    if (!check.isBackground) this.#publish({ status: 'checking', checkedAt: now(), message: null });
    const { way } = this.#options;
    try {
      if (way.packageFormat === 'folder') await this.#fetchNext(way);
      else await this.#lookForPackage(way.packageFormat, check.cancellation.signal);
    } catch (error) {
      // A cancelled check belongs to the track that was left, so its error is dropped.
      if (!check.cancellation.signal.aborted) {
        if (check.isBackground) this.#options.logger.warn('Background update check failed', error);
        else this.#fail(error);
      }
    }
    // After a cancellation setTrack may have begun another check, which must not be cleared here.
    if (this.#check === check) this.#check = undefined;
    return this.#answer(true);
  }

  /**
   * A disabled updater may change track too: the choice is stored and the state shows the reason
   * for the new track. An enabled one refuses a track that would disable it.
   */
  async setTrack(track: ReleaseTrack): Promise<UpdateResult> {
    const { enabled, status } = this.#state;
    if (this.#isDisposed || track === this.#state.track) return this.#answer(false);
    // A background check gives way to the change, while one in the foreground makes it be refused
    // below.
    if (this.#check?.isBackground) {
      this.#check.cancellation.abort();
      this.#check = undefined;
    }
    if (this.#check || ['checking', 'downloading', 'downloaded'].includes(status)) {
      return this.#answer(false, 'Finish the current update before changing update tracks.');
    }
    const reason = this.#disablingReason(track);
    if (enabled && reason !== null) return this.#answer(false, reason);
    this.#options.persistTrack(track);
    this.#expectedNotes = undefined;
    this.#publish({
      ...NOTHING_OFFERED,
      status: enabled ? 'idle' : 'disabled',
      track,
      checkedAt: null,
      message: enabled ? null : reason,
    });
    if (enabled) await this.check();
    return this.#answer(true);
  }

  /** The program ends when this succeeds. */
  async install(): Promise<UpdateResult> {
    const { way, logger, restart } = this.#options;
    const { enabled, status, downloadedVersion } = this.#state;
    if (way.packageFormat !== 'folder' || !enabled || status !== 'downloaded' || this.#isDisposed) {
      return this.#answer(false);
    }
    // Once the program has stopped there is no way back to it.
    if (downloadedVersion !== null && way.platformUpdater.isReady(downloadedVersion)) {
      restart();
      return this.#answer(true);
    }
    logger.error(`Failed to install downloaded update: version ${downloadedVersion} is no longer there.`);
    const message = 'The downloaded update could not be installed. Try again.';
    // With this status the person can have it fetched anew.
    this.#publish({ ...NOTHING_OFFERED, status: 'error', message });
    // Accepted although the version is gone: the request was handled, and the state tells of the
    // failure.
    return this.#answer(true);
  }

  get #isDisposed(): boolean {
    return this.#disposal.signal.aborted;
  }

  /**
   * Null means that updates are possible. The first reason that applies is answered, so an
   * unpackaged build says so whatever else is missing.
   */
  #disablingReason(track: ReleaseTrack): string | null {
    const { isPackaged, platform, publishUrls, way, isReadOnly } = this.#options;
    if (!isPackaged) return 'Update checks run only in packaged builds.';
    if (!['darwin', 'win32', 'linux'].includes(platform)) return 'Updates are not available on this platform.';
    if (!publishUrls[track]) {
      return `${track === 'stable' ? 'Stable' : 'Preview'} updates are not configured for this build.`;
    }
    // The system's own tools can write there.
    return isReadOnly && way.packageFormat === 'folder'
      ? "This copy can't update itself: its folder is read-only."
      : null;
  }

  #answer(accepted: boolean, message?: string): UpdateResult {
    // The message is laid over a copy for this caller; the stored state and the listeners don't
    // see it.
    return { accepted, state: message === undefined ? this.#state : { ...this.#state, message } };
  }

  #publish(change: Partial<Updater['state']>): void {
    if (this.#isDisposed) return;
    this.#state = { ...this.#state, ...change };
    this.#listeners.notify(this.#state);
  }

  #fail(error: unknown): void {
    if (this.#isDisposed) return;
    this.#options.logger.error('Updater reported an error', error);
    // An UpdateFeedError with status 503 adds the sentence about HTTP 503; one without a status,
    // such as a stall, adds nothing.
    const status = error instanceof UpdateFeedError ? error.status : undefined;
    const detail = status === undefined ? '' : ` The update server responded with HTTP ${status}.`;
    // Read before the status becomes error, since downloading is what tells a failed download from
    // a failed check.
    const message =
      this.#state.status === 'downloading'
        ? `The update could not be downloaded.${detail} It will be retried automatically.`
        : `The update check failed.${detail} Try again later.`;
    this.#publish({ status: 'error', message });
  }

  // --- the program fetches its next version --------------------------------------------------------------------------

  async #fetchNext({ mirror, platformUpdater, newestInstalled }: Extract<UpdateWay, { packageFormat: 'folder' }>) {
    const { publishUrls, platform, arch } = this.#options;
    const { track } = this.#state;
    const feedUrl = updateFeedUrl(track, publishUrls[track], platform, arch) ?? '';
    // Fetched first, because the update-available event takes its version from them. Missing notes
    // leave undefined and don't stop the update.
    this.#expectedNotes = await this.#documents.notes(track);
    const outcome = await mirror.prepare({
      feedUrl,
      currentVersion: newestInstalled(),
      signal: this.#disposal.signal,
      onDownloadStart: (version) => this.#publish({ status: 'downloading', availableVersion: version, message: null }),
    });
    if (outcome === 'up-to-date') this.#publish({ ...NOTHING_OFFERED, status: 'up-to-date', message: null });
    else if (!this.#isDisposed) await platformUpdater.checkForUpdates();
    // The update-downloaded listener sets this promise. Waiting for it keeps the check running
    // until the version is offered with its notes.
    await this.#offering;
  }

  #followPlatformUpdater(): void {
    const { way } = this.#options;
    if (way.packageFormat !== 'folder') return;
    const { platformUpdater, mirror } = way;
    platformUpdater.setFeed(mirror.directory);
    platformUpdater.on('checking-for-update', () => {
      // When the mirror has announced a download, the platform updater's own look at the folder
      // must not set the status back.
      if (this.#state.status !== 'downloading') this.#publish({ status: 'checking', message: null });
    });
    platformUpdater.on('update-available', () =>
      this.#publish({
        status: 'downloading',
        availableVersion: this.#expectedNotes?.version ?? this.#state.availableVersion,
        message: null,
      }),
    );
    platformUpdater.on('update-not-available', () =>
      this.#publish({ ...NOTHING_OFFERED, status: 'up-to-date', message: null }),
    );
    platformUpdater.on('update-downloaded', (releaseName) => {
      this.#offering = this.#offerToInstall(releaseName, mirror);
    });
    platformUpdater.on('error', (error) => this.#fail(error));
  }

  async #offerToInstall(releaseName: string, mirror: SquirrelFeedMirror): Promise<void> {
    const { logger, currentVersion } = this.#options;
    clearTimeout(this.#notesRetry);
    // A release name may hold more than the version: 'App 1.3.0-beta.1' gives 1.3.0-beta.1.
    // Without a match the version of the expected notes is used, else null.
    const version = /\d+\.\d+\.\d+(-[\w.-]+)?/.exec(releaseName)?.[0] ?? this.#expectedNotes?.version ?? null;
    if (version !== null && this.#expectedNotes?.version !== version) {
      this.#expectedNotes = await this.#documents.notes(this.#state.track, version);
    }
    const releaseNotes = await this.#documents.history(this.#expectedNotes, currentVersion);
    this.#publish({
      status: 'downloaded',
      availableVersion: version,
      downloadedVersion: version,
      releaseNotes,
      message: null,
    });
    if (version !== null && releaseNotes.length === 0) this.#retryNotes(version);
    // Cleared once the offer is published; a failure here is logged and leaves the offer as it is.
    await mirror.clear().catch((error: unknown) => logger.warn('Failed to remove the local update mirror', error));
  }

  #retryNotes(version: string, attempt = 0): void {
    // Asked before and after the requests, because disposal or another state may come while they
    // run.
    const isOffered = () => !this.#isDisposed && this.#state.downloadedVersion === version;
    const retry = async () => {
      if (!isOffered()) return;
      const notes = await this.#documents.notes(this.#state.track, version);
      // A miss schedules the next attempt, until notes are found or the version is no longer
      // offered.
      if (!notes) return this.#retryNotes(version, attempt + 1);
      const releaseNotes = await this.#documents.history(notes, this.#options.currentVersion);
      if (isOffered()) this.#publish({ releaseNotes });
    };
    if (!this.#isDisposed) {
      this.#notesRetry = setTimeout(() => void retry(), NOTES_RETRY_MS[attempt] ?? NOTES_RETRY_MS.at(-1)).unref();
    }
  }

  // --- the person downloads a package --------------------------------------------------------------------------------

  async #lookForPackage(packageFormat: 'deb' | 'rpm', signal: AbortSignal): Promise<void> {
    const { arch, currentVersion, publishUrls, logger } = this.#options;
    // Taken before the first await, so the later comparison is with the offer that stood when the
    // check began.
    const { track, releaseNotes: present, availableVersion } = this.#state;
    const isBackground = this.#state.status === 'available';
    const release = await this.#documents.newerRelease(track, currentVersion, signal);
    const downloadUrl = release && findPackage(release, { packageFormat, arch, publishUrl: publishUrls[track] ?? '' });
    if (!release || !downloadUrl) {
      // A newer release without a fitting package doesn't displace the offer on show.
      if (release && isBackground) {
        logger.warn(`Keeping the offered update: ${release.version} has no Linux package for ${arch}.`);
        return;
      }
      const message = release && `Version ${release.version} has no Linux package for ${arch} yet. Try again later.`;
      if (signal.aborted) return;
      this.#publish({
        ...NOTHING_OFFERED,
        status: release ? 'error' : 'up-to-date',
        checkedAt: now(),
        message: message ?? null,
      });
      return;
    }
    const { version } = release;
    // Notes already at hand for this version are reused. An empty list counts as missing, so the
    // next check asks for them again.
    const isKnown = availableVersion === version && present.length > 0;
    const notes = isKnown ? undefined : await this.#documents.notes(track, version);
    const releaseNotes = isKnown ? present : await this.#documents.history(notes, currentVersion);
    // setTrack may have cancelled this check during the requests, and its result would overwrite
    // the state of the new track.
    if (signal.aborted) return;
    this.#publish({
      status: 'available',
      availableVersion: version,
      downloadUrl,
      releaseNotes,
      checkedAt: now(),
      message: null,
    });
  }
}

/**
 * Spread first where a state is published without an offer, so nothing of the old one, such as its
 * link or notes, remains.
 */
const NOTHING_OFFERED = { availableVersion: null, downloadedVersion: null, downloadUrl: null, releaseNotes: [] };

const now = () => new Date().toISOString();

interface WantedPackage {
  packageFormat: 'deb' | 'rpm';
  arch: string;
  publishUrl: string;
}

/** The address of the package for this machine. One elsewhere than the feed is nobody's to offer. */
function findPackage(
  { downloads, additionalDownloads }: ReleaseManifest,
  { packageFormat, arch, publishUrl }: WantedPackage,
): string | undefined {
  const { origin } = new URL(publishUrl);
  // The first match wins, with the main list before the additional one. An address on another host
  // or port than the feed's has another origin and is passed over.
  return [...downloads, ...additionalDownloads].find(
    ({ platform, type, arch: its, url }) =>
      platform === 'linux' &&
      type === packageFormat &&
      its === arch &&
      URL.canParse(url) &&
      new URL(url).protocol === 'https:' &&
      new URL(url).origin === origin,
  )?.url;
}
