import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Gives a file in the index another name of the same length, also one that git itself would refuse. */
export function renameInIndex(folder: string, name: string, other: string): void {
  const index = join(folder, '.git', 'index');
  const entries = readFileSync(index).subarray(0, -20);
  entries.write(other, entries.indexOf(name));
  writeFileSync(index, Buffer.concat([entries, createHash('sha1').update(entries).digest()]));
}
