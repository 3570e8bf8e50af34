import { copyFile, mkdir, readdir, rename, rm } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import { personalFolder } from '@vorn/kernel/files';
import type { DevToolsSession } from './browser/DevToolsPipe';
import type { Dialogs } from './DesktopShell';
import { awaitTurn, type LastDeed } from './guests/awaitTurn';

type State = 'completed' | 'canceled';

/** How long a page has to offer nothing before the person is asked again, once they have refused a file. */
const QUIET_MS = 1000;
const MOST_WAITING = 100;

/** What Chromium calls a file that comes in. Any other one in its folder was there before. */
const RECEIVED = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}(\.crdownload)?$/;

/** The folders that hold nothing of an earlier run of the program. */
const cleared = new Set<string>();

interface DownloadOptions {
  /** What comes in lies here until it has its place. */
  folder: string;
  dialogs: Dialogs;
  /** When the person last did something in the page of a frame. What comes after it they may have asked for. */
  lastUse?: (frameId: string) => number;
  /** When they last did something at all. */
  lastDeed?: LastDeed;
  onError(message: string, error: unknown): void;
}

/** Asks where a download belongs while it is already coming in. Answers what tells whether files are on their way. */
export async function handleDownloads(
  browser: DevToolsSession,
  { folder, dialogs, lastUse = Date.now, lastDeed = async () => 0, onError }: DownloadOptions,
): Promise<() => boolean> {
  const endings = new Map<string, (state: State) => void>();
  browser.on('Browser.downloadProgress', ({ guid, state }) => {
    if (state !== 'inProgress') endings.get(guid)?.(state);
  });
  browser.on('Browser.downloadWillBegin', ({ guid, frameId, suggestedFilename }) => {
    const ended = new Promise<State>((resolve) => endings.set(guid, resolve));
    keep(guid, frameId, fitName(basename(suggestedFilename)), ended)
      .catch((error: unknown) => onError(`"${suggestedFilename}" could not be kept.`, error))
      .finally(() => endings.delete(guid));
  });

  const turn = (frameId: string) => awaitTurn(lastDeed, () => lastUse(frameId));

  async function tellOfLoss(frameId: string, name: string, detail: string) {
    const message = `"${name}" could not be saved.`;
    onError(message, detail);
    await dialogs.message({ type: 'error', message, detail, buttons: ['Close'], ...(await turn(frameId)) });
  }

  /** Settles when the last question is over. Never fails: whoever asked is told. */
  let asked: Promise<unknown> = Promise.resolve();
  let waiting = 0;
  /** When the pages of which the person has refused a file last offered one. */
  const refused = new Map<string, number>();

  function isPestering(frameId: string): boolean {
    const refusedAt = refused.get(frameId) ?? 0;
    const isQuiet = Date.now() - refusedAt > QUIET_MS || lastUse(frameId) > refusedAt;
    if (isQuiet) refused.delete(frameId);
    else refused.set(frameId, Date.now());
    return !isQuiet;
  }

  /** How many files of a page nobody was asked about. */
  const missed = new Map<string, number>();

  async function tellOfMissed(frameId: string) {
    const count = missed.get(frameId);
    missed.delete(frameId);
    if (isPestering(frameId)) return;
    const message = count === 1 ? '1 more file was not saved.' : `${count} more files were not saved.`;
    const detail = 'The page offered too many at once. Download them again.';
    await dialogs.message({ type: 'warning', message, detail, buttons: ['Close'], ...(await turn(frameId)) });
  }

  /** One after the other: the question covers the window, and a page may offer files without end. */
  async function askForPlace(frameId: string, name: string): Promise<string | undefined> {
    if (waiting >= MOST_WAITING) {
      if (!missed.has(frameId)) {
        asked = asked
          .then(() => tellOfMissed(frameId))
          .catch((error: unknown) => onError('The person could not be told of files that were not saved.', error));
      }
      missed.set(frameId, (missed.get(frameId) ?? 0) + 1);
      return undefined;
    }
    waiting++;
    const answer = asked.then(async () => {
      waiting--;
      if (isPestering(frameId)) return undefined;
      // The page chose the name.
      const defaultPath = join(personalFolder('DOWNLOAD'), name);
      const path = await dialogs.save({ defaultPath, ...(await turn(frameId)) });
      if (path === undefined) refused.set(frameId, Date.now());
      return path;
    });
    asked = answer.catch(() => {});
    return answer;
  }

  async function keep(guid: string, frameId: string, name: string, ended: Promise<State>) {
    const received = join(folder, guid);
    let path = await askForPlace(frameId, name);
    if (path === undefined) await browser.trySend('Browser.cancelDownload', { guid });
    const state = await ended;
    while (path !== undefined) {
      if (state === 'canceled') {
        await tellOfLoss(frameId, name, 'The connection broke off. Download it again.');
        break;
      }
      const problem = await move(received, path).then(() => undefined, reasonOf);
      if (problem === undefined) return;
      await tellOfLoss(frameId, name, problem);
      // All of it is here: another place may take it.
      path = await askForPlace(frameId, name);
    }
    await rm(received, { force: true });
  }

  // What came in when the program was killed has no place and no name. What an earlier browser of this run received may
  // still wait for the person's answer.
  await mkdir(folder, { recursive: true });
  const left = cleared.has(folder) ? [] : (await readdir(folder)).filter((name) => RECEIVED.test(name));
  await Promise.all(left.map((name) => rm(join(folder, name))));
  cleared.add(folder);
  await browser.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: folder,
    eventsEnabled: true,
  });
  return () => endings.size > 0;
}

/** Also from one disk to another. */
async function move(from: string, to: string) {
  await rename(from, to).catch(async () => {
    // What the new file replaces stays until all of it is there.
    const copy = join(dirname(to), `.${basename(from)}`);
    try {
      await copyFile(from, copy);
      await rename(copy, to);
    } finally {
      await rm(copy, { force: true });
    }
    await rm(from);
  });
}

/** A failure names both files; the person knows neither of them by its path. */
const reasonOf = (error: unknown) =>
  error instanceof Error ? error.message.replace(/, \w+ '.*/s, '.') : String(error);

const LONGEST_NAME = 255;

/** The longest start of the page's name, with its ending, that a folder takes. */
function fitName(name: string): string {
  const ending = extname(name).slice(0, 20);
  let start = name.slice(0, name.length - extname(name).length).slice(0, LONGEST_NAME);
  while (Buffer.byteLength(start + ending) > LONGEST_NAME) start = start.slice(0, -1);
  return start + ending;
}
