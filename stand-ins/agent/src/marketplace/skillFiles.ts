import { createHash } from 'node:crypto';
import { copyFileSync, constants, existsSync, lstatSync, readdirSync, rmdirSync, rmSync, unlinkSync } from 'node:fs';
import { join } from 'node:path';
import { readTextIfThere, replaceFile } from '../sessions/files';

const TEXT = 'SKILL.md';
/** Tells which text was installed, so that what people wrote is known from it. */
const MARK = '.installed';

const digestOf = (text: string) => createHash('sha256').update(text).digest('hex');

/** Returns the file that now holds the skill. */
export function writeSkill(folder: string, text: string): string {
  const path = join(folder, TEXT);
  keepWords(folder);
  replaceFile(path, text);
  replaceFile(join(folder, MARK), digestOf(text));
  return path;
}

/**
 * What people put beside the skill's text was not installed, and stays. Of a linked skill only the link goes. Returns the
 * file that now holds a text of theirs.
 */
export function removeSkill(folder: string): string | undefined {
  if (lstatSync(folder).isSymbolicLink()) {
    unlinkSync(folder);
    return undefined;
  }
  const kept = keepWords(folder);
  unlinkSync(join(folder, TEXT));
  rmSync(join(folder, MARK), { force: true });
  if (readdirSync(folder).length === 0) rmdirSync(folder);
  return kept;
}

/** A text that somebody wrote or changed gets a copy before it goes. */
function keepWords(folder: string): string | undefined {
  const text = readTextIfThere(join(folder, TEXT));
  if (!text || readTextIfThere(join(folder, MARK)) === digestOf(text)) return undefined;
  let copy = join(folder, 'SKILL.kept.md');
  for (let number = 2; existsSync(copy); number++) copy = join(folder, `SKILL.kept-${number}.md`);
  copyFileSync(join(folder, TEXT), copy, constants.COPYFILE_EXCL);
  return copy;
}
