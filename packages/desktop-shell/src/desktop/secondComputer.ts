// A home on a network drive is there on several computers, and none reaches the other's sockets. So the one whose program
// works with a data folder shows signs of life there: a link to its name, made anew each minute. It takes no room, which a
// full disk has none of.
import { lstatSync, readlinkSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { readlink, rename, rm, symlink } from 'node:fs/promises';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { StartProblem } from '../StartProblem';

const SIGN_MS = 60_000;
/** A program that shows no sign for so long has ended with its computer. */
const SILENCE_MS = 3 * SIGN_MS;

const signOf = (dataFolder: string) => join(dataFolder, 'computer');
/** Two starts at once need two. */
const draftOf = (dataFolder: string) => `${signOf(dataFolder)}.${hostname()}-${process.pid}`;

/** Shows the first sign, or throws when the program of another computer works with the folder. */
export function claimForComputer(dataFolder: string): void {
  const [sign, draft] = [signOf(dataFolder), draftOf(dataFolder)];
  rmSync(draft, { force: true });
  symlinkSync(hostname(), draft);
  const last = lstatSync(sign, { throwIfNoEntry: false });
  const computer = last && readlinkSync(sign);
  // Both times are the server's: the clocks of computers differ.
  const isAlive = last && lstatSync(draft).mtimeMs - last.mtimeMs < SILENCE_MS;
  if (!isAlive || computer === hostname()) return renameSync(draft, sign);
  rmSync(draft);
  throw new StartProblem(
    `The program already works with the data folder "${dataFolder}" on the computer "${computer}". Quit it there first. If that computer was switched off, try again in three minutes.`,
  );
}

/**
 * Answers what ends them. While this computer sleeps it shows none, and another one may take the folder: `onTaken` hears of
 * that, also when that one has ended by then.
 */
export function showSignsOfLife(dataFolder: string, onTaken: () => void): () => Promise<void> {
  const [sign, draft] = [signOf(dataFolder), draftOf(dataFolder)];
  const computer = hostname();
  const isOwn = () => readlink(sign).then((owner) => owner === computer, isOtherThanMissing);
  let isShowing = false;
  const timer = setInterval(() => {
    // While the drive is away, none waits behind another.
    if (isShowing) return;
    isShowing = true;
    // The system looks anew at a folder that has changed.
    void symlink(computer, draft)
      .then(async () => {
        if (await isOwn()) return rename(draft, sign);
        clearInterval(timer);
        await rm(draft);
        onTaken();
      })
      .catch(() => rm(draft, { force: true }))
      .catch(() => {})
      .finally(() => (isShowing = false));
  }, SIGN_MS).unref();
  return async () => {
    clearInterval(timer);
    if (await isOwn()) await rm(sign, { force: true });
  };
}

const isOtherThanMissing = (error: NodeJS.ErrnoException) => error.code !== 'ENOENT';
