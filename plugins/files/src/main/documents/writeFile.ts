import { mkdir, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { createQueue, ifMissing } from '@vorn/kernel';
import { refuseProtected, replaceFile } from '@vorn/kernel/files';
import { keepLineEnds } from '@vorn/kernel/line-ends';
import type { FileWriteResult } from '../../contracts';
import { revisionOf } from './readFile';

const MARK = '\uFEFF';

/** What is compared and what is written belong together, so saves wait for each other. */
const inTurn = createQueue();

/** Replaces the file whole, without waiting for the disk. Its byte-order mark, line ends, mode and links stay. */
export function writeDocument(
  path: string,
  { contents, expectedRevision, force }: { contents: string; expectedRevision: string; force?: boolean },
  /** Refuses by throwing, when the save's turn has come. */
  check: () => Promise<void>,
): Promise<FileWriteResult> {
  return inTurn(async (): Promise<FileWriteResult> => {
    await check();
    const disk = await readFile(path).catch(ifMissing(null));
    const before = disk?.toString('utf8') ?? '';
    const mark = before.startsWith(MARK) && !contents.startsWith(MARK) ? MARK : '';
    const bytes = Buffer.from(mark + keepLineEnds(contents, before.replace(MARK, '')));
    const revision = revisionOf(bytes);
    let diskRevision = disk ? revisionOf(disk) : '';
    // The same text is there already where the disk has failed after a save.
    const isForeign = () => !force && diskRevision !== expectedRevision && diskRevision !== revision;
    if (isForeign()) return { status: 'conflict', diskRevision };
    if (disk) await refuseProtected(path);
    else await mkdir(dirname(path), { recursive: true });
    const lookAgain = async () => {
      diskRevision = await readFile(path).then(revisionOf, ifMissing(''));
      if (isForeign()) throw new Error(`${path} has been changed meanwhile.`);
    };
    await replaceFile(path, bytes, { fsync: false, check: lookAgain }).catch((error: unknown) => {
      if (!isForeign()) throw error;
    });
    return isForeign() ? { status: 'conflict', diskRevision } : { status: 'saved', revision };
  });
}
