/*
 * Finds, reads and changes the configuration files. A change is first broken up into single edits
 * against what the file holds now, and these are applied to its text one after another, so that
 * what they don't concern stays as written. The file is then replaced and read again for the
 * result. A file that cannot be parsed stops a change before anything is written.
 */
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { AgentConfig } from '@vorn/agent-client';
import { parse, printParseErrorCode } from 'jsonc-parser';
import type { ParseError } from 'jsonc-parser';
import { HttpError } from '../http/errors';
import { fileBehind, readTextIfThere, replaceFile } from '../sessions/files';
import { editConfigText } from './editConfigText';

/**
 * The order decides: where several exist, the first one counts.
 */
const USER_FILE_NAMES = ['vorn.jsonc', 'vorn.json', 'vazureza.jsonc', 'vazureza.json', 'config.json'] as const;

/** The user's own configuration: the first of its names that exists. */
export function findUserConfigFile(environment: NodeJS.ProcessEnv): string {
  const folder = join(environment.XDG_CONFIG_HOME || join(homedir(), '.config'), 'vorn');
  const names = USER_FILE_NAMES.map((name) => join(folder, name));
  // Where none exists, this is the path at which a new file belongs.
  return names.find((path) => existsSync(path)) ?? names[0]!;
}

/**
 * A file that is absent or blank counts as an empty configuration, and so does valid JSON that is
 * no record.
 */
export function readConfigFile(path: string): AgentConfig {
  const text = readTextIfThere(path) ?? '';
  if (text.trim() === '') return {};
  const errors: ParseError[] = [];
  // The parser returns what it could make out even from broken text, so only the list of errors
  // tells whether that can be used.
  const config: unknown = parse(text, errors, { allowTrailingComma: true });
  const [error] = errors;
  if (error) {
    const line = text.slice(0, error.offset).split('\n').length;
    // `ValueExpected` becomes `value expected`.
    const problem = printParseErrorCode(error.error)
      .replace(/\B[A-Z]/g, ' $&')
      .toLowerCase();
    throw invalidConfig(path, `${problem} in line ${line}`);
  }
  return isRecord(config) ? config : {};
}

export const invalidConfig = (path: string, problem: string) =>
  new HttpError(400, 'ConfigInvalidError', `${path} is no valid configuration: ${problem}`);

/** Merges a change into the file record by record; null deletes. Comments and order stay. */
export function changeConfigFile(path: string, change: AgentConfig): AgentConfig {
  let text = readTextIfThere(path) ?? '';
  if (text.trim() === '') text = '{}\n';
  const edits = leavesOf(change, readConfigFile(path));
  // What goes goes last: a section in which nothing is left would be gone for what comes.
  for (const isRemoval of [false, true]) {
    for (const [place, value] of edits) {
      // Each edit works on the text that the one before it left.
      if ((value === undefined) === isRemoval) text = editConfigText(text, place, value);
    }
  }
  // It holds the keys of providers.
  replaceFile(fileBehind(path), text, 0o600);
  return readConfigFile(path);
}

/** The single edits that a change consists of. An absent value stands for a deletion. */
function leavesOf(change: object, current: unknown, place: string[] = []): [place: string[], value: unknown][] {
  return Object.entries(change).flatMap(([key, value]: [string, unknown]) => {
    // Only own keys count, or `constructor` would seem to exist already.
    const existing = isRecord(current) && Object.hasOwn(current, key) ? current[key] : undefined;
    // Deleting what is not there needs no edit.
    if (value === null) return existing === undefined ? [] : [[[...place, key], undefined]];
    // Goes deeper only where both sides are records; anything else is replaced whole, arrays too.
    if (isRecord(value) && isRecord(existing)) return leavesOf(value, existing, [...place, key]);
    const wanted = isRecord(value) ? withoutNulls(value) : value;
    // An equal value makes no edit, so its text keeps its form.
    return isDeepStrictEqual(existing, wanted) ? [] : [[[...place, key], wanted]];
  });
}

/**
 * In a new record there is nothing to delete, and a null would end up in the file.
 */
function withoutNulls(record: Record<string, unknown>): Record<string, unknown> {
  const kept = Object.entries(record).filter(([, value]) => value !== null);
  return Object.fromEntries(kept.map(([key, value]) => [key, isRecord(value) ? withoutNulls(value) : value]));
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
