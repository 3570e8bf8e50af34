import {
  chownSync,
  mkdirSync,
  readFileSync,
  readlinkSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, resolve } from 'node:path';
import { flushSoon } from '@vorn/kernel/files';
import { fileProblems } from './fileProblems';

/** Replaces the file as a whole, so that a sudden end leaves either the old text or the new one. */
export function replaceFile(path: string, text: string, mode?: number): void {
  mkdirSync(dirname(path), { recursive: true });
  const draft = `${path}.new`;
  // One that a sudden end left behind would keep its own mode.
  rmSync(draft, { force: true });
  try {
    writeFileSync(draft, text, { mode });
    if (process.getuid?.() === 0) keepOwner(draft);
    renameSync(draft, path);
    void flushSoon(path);
  } catch (error) {
    // What a full disk had room for.
    rmSync(draft, { force: true });
    throw error;
  }
}

/** One start with `sudo` must not take the person's keys from them. */
function keepOwner(file: string): void {
  const { uid, gid } = statSync(dirname(file));
  try {
    chownSync(file, uid, gid);
  } catch {
    // Not every disk knows owners.
  }
}

/** Where the text of a file lies: people link their configuration to a folder that they keep elsewhere. */
export function fileBehind(path: string): string {
  try {
    return fileBehind(resolve(realpathSync(dirname(path)), readlinkSync(path)));
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'EINVAL' || code === 'ENOENT') return path;
    throw error;
  }
}

/** Without the invisible mark with which editors of Windows begin a text. */
export function readTextIfThere(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8').replace(/^\uFEFF/, '');
  } catch (error) {
    // Nor is there one below another file.
    if (['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '')) return undefined;
    throw error;
  }
}

function readSpare<Value>(path: string): Value | undefined {
  try {
    const value: unknown = JSON.parse(readFileSync(path, 'utf8'));
    return isRecordOrList(value) ? (value as Value) : undefined;
  } catch {
    return undefined;
  }
}

/** Of the whole computer, and over in a moment: the file itself may be in order. */
const PASSING_FAILURES = ['EMFILE', 'ENFILE', 'ENOMEM', 'EAGAIN', 'EBUSY'];

const isRecordOrList = (value: unknown): boolean => typeof value === 'object' && value !== null;

/**
 * A file that is damaged or cannot be read is set aside: it must not take everything else down with it. The spare one,
 * where there is one, takes its place.
 */
export function readJsonIfThere<Value>(path: string, spare?: string): Value | undefined {
  try {
    const text = readTextIfThere(path);
    if (text === undefined) return undefined;
    const value: unknown = JSON.parse(text);
    if (!isRecordOrList(value)) throw new TypeError('It holds no record.');
    return value as Value;
  } catch (error) {
    if (PASSING_FAILURES.includes((error as NodeJS.ErrnoException).code ?? '')) throw error;
    let place = 'stays where it is';
    try {
      renameSync(path, `${path}.damaged`);
      place = `was kept beside it as "${basename(path)}.damaged"`;
    } catch {
      // Where files cannot be renamed, none can be replaced either.
    }
    const kept = spare === undefined ? undefined : readSpare<Value>(spare);
    if (kept) replaceFile(path, JSON.stringify(kept));
    const outcome = kept ? 'Its last good version is used instead.' : 'What it held is missing.';
    fileProblems.add(`The agent can't use its file "${path}". It ${place}. ${outcome}`, error);
    return kept;
  }
}
