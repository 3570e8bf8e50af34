import { constants } from 'node:fs';
import { access, mkdir, readFile, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { createQueue, ifMissing } from '@vorn/kernel';
import { replaceFile } from '@vorn/kernel/files';
import type { FileWriteResult } from '../../contracts';
import { keepLineEnds } from './lineEnds';
import { revisionOf } from './readFile';

const MARK = '\uFEFF';

/** What is compared and what is written belong together, so saves wait for each other. */
const inTurn = createQueue();

/** Its folder's permission is enough to replace a file, but who protected it means what is in it. */
async function refuseProtected(path: string): Promise<void> {
  await access(path, constants.W_OK);
  // The administrator may write to everything.
  if (((await stat(path)).mode & 0o222) === 0)
    throw Object.assign(new Error(`${path} is read-only`), { code: 'EACCES' });
}

/** Replaces the file whole. Its byte-order mark, line ends, mode and links stay. */
export function writeDocument(
  path: string,
  { contents, expectedRevision, force }: { contents: string; expectedRevision: string; force?: boolean },
  /** Refuses by throwing, when the save's turn has come. */
  check: () => Promise<void>,
): Promise<FileWriteResult> {
  return inTurn(async (): Promise<FileWriteResult> => {
    await check();
    const disk = await readFile(path).catch(ifMissing(null));
    const diskRevision = disk ? revisionOf(disk) : '';
    if (!force && diskRevision !== expectedRevision) return { status: 'conflict', diskRevision };
    if (disk) await refuseProtected(path);
    else await mkdir(dirname(path), { recursive: true });
    const before = disk?.toString('utf8') ?? '';
    const mark = before.startsWith(MARK) && !contents.startsWith(MARK) ? MARK : '';
    const bytes = Buffer.from(mark + keepLineEnds(contents, before.replace(MARK, '')));
    await replaceFile(path, bytes);
    return { status: 'saved', revision: revisionOf(bytes) };
  });
}
