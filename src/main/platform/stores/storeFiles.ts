import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { KernelError } from '@vorn/kernel';
import { flushSoon, replaceFileSync } from '@vorn/kernel/files';
import { fileProblemOf } from '../fileProblem';

export type JsonRecord = Record<string, unknown>;

/** Says what happened to a store file; the caller decides where it is logged. */
export type StoreWarning = (sentence: string, error?: unknown) => void;

/** These may pass by themselves, so the file is whole, and nobody must go on without it. */
const PASSING_FAILURES = ['EMFILE', 'ENFILE', 'ENOMEM', 'EAGAIN', 'EBUSY'];

/**
 * The record in a store file; empty when there is no file. A file that is damaged or cannot be read costs what it held
 * and nothing else: it is set aside under another name, so that nothing of it is lost.
 */
export function readStoreFile(file: string, warn: StoreWarning): JsonRecord {
  if (!existsSync(dirname(file))) return {};
  let what = "can't be read";
  try {
    removeUnfinished(file);
    const text = readFileSync(file, 'utf8');
    what = 'was damaged';
    const value: unknown = JSON.parse(text);
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value as JsonRecord;
    throw new Error('The file holds no record.');
  } catch (error) {
    const { code = '' } = error as NodeJS.ErrnoException;
    if (code === 'ENOENT') return {};
    if (code === 'ENOTDIR' || PASSING_FAILURES.includes(code)) {
      throw new Error(`The store file "${file}" can't be read.`, { cause: error });
    }
    warn(`The store file "${file}" ${what}. ${setAside(file)}The defaults are used.`, error);
    return {};
  }
}

function setAside(file: string): string {
  const kept = freeName(`${file}.damaged`);
  try {
    renameSync(file, kept);
    return `It was kept as "${kept}". `;
  } catch {
    // Where files cannot be renamed, none can be replaced either.
    return '';
  }
}

/** Replaces the file as a whole: whoever reads it, also after a crash, finds the old record or the new one. */
export function writeStoreFile(file: string, record: JsonRecord): void {
  try {
    mkdirSync(dirname(file), { recursive: true });
    // Renaming is what makes the file whole. Waiting for the disk as well would hold up the event loop at every change.
    replaceFileSync(file, `${JSON.stringify(record, null, 2)}\n`, { mode: 0o600, fsync: false });
    void flushSoon(file);
  } catch (error) {
    const problem = fileProblemOf(error);
    throw problem ? new KernelError('BUSINESS', problem, { cause: error }) : error;
  }
}

/** Removes what a program left that was killed while it wrote: the new record under another name. */
function removeUnfinished(file: string): void {
  const folder = dirname(file);
  const isUnfinished = (name: string) => name.startsWith(`${basename(file)}.`) && /\.\d+$/.test(name);
  for (const name of readdirSync(folder).filter(isUnfinished)) rmSync(join(folder, name), { force: true });
}

function freeName(wanted: string): string {
  let name = wanted;
  for (let number = 2; existsSync(name); number++) name = `${wanted}-${number}`;
  return name;
}
