import { isUtf8 } from 'node:buffer';
import { existsSync } from 'node:fs';
import { mkdir, readFile, rename, rm, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { flushSoon, refuseProtected, replaceFile } from '@vorn/kernel/files';
import { keepLineEnds } from '@vorn/kernel/line-ends';
import { digestOf } from './knownFiles';
import type { KnownFiles } from './knownFiles';
import { targetOf } from './paths';
import type { Target } from './paths';
import { requirePlaceToChange } from './placesToChange';
import type { ToolContext } from './tool';
import { unifiedDiff } from './unifiedDiff';

const BYTE_ORDER_MARK = '\uFEFF';
/** Some programs have written two \r before it. */
const LINE_END = /\r*\n/g;

export type FileChangePlan = {
  target: Target;
  /** Undefined where there was or will be no file. */
  before: string | undefined;
  after: string | undefined;
  /** The model knows all of the new text, not only what it changes. */
  isKnown: boolean;
  /** The same file's name until then. */
  formerPath?: string;
};

export async function readIfThere(path: string): Promise<string | undefined> {
  try {
    // A pipe would be waited for without end.
    if (!(await stat(path)).isFile()) throw new Error(`${path} is no file.`);
    const content = await readFile(path);
    // Written back, it would have lost every letter that was read wrongly.
    if (!isUtf8(content)) throw new Error(`${path} is no UTF-8 text, so only a command can change it without damage.`);
    return content.toString('utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

/** The files that an edit changed, of which it tells in its metadata. */
export function editedFiles({ diff, filePath, files }: Record<string, unknown> = {}): string[] {
  return diff ? [filePath, files].flat().filter((file) => typeof file === 'string') : [];
}

/** Works out one file's new text from its old one, which has no byte-order mark, and line ends as a model writes them. */
export async function planChange(
  context: ToolContext,
  filePath: string,
  change: (before: string | undefined) => string | undefined,
  { together, isBlind }: { together?: readonly string[]; /** The old text does not matter. */ isBlind?: boolean } = {},
): Promise<FileChangePlan> {
  const target = targetOf(context.directory, filePath);
  const { path, name } = target;
  await requirePlaceToChange(target, context, together);
  // Whether the change fits tells what stands there.
  if (!isBlind && existsSync(path)) {
    // The change may be asked for next, in a card that says the same otherwise, or follow without a question.
    const metadata = { title: 'Allow this, and reading the file?' };
    await context.require({ permission: 'read', patterns: [name], always: [name], metadata });
  }
  const before = await readIfThere(target.path);
  if (before !== undefined) await refuseProtected(path);
  const isKnown = isBlind || !before || context.lastKnown(path) === digestOf(before);
  // No model sees it, so none means to take it away.
  const mark = before?.startsWith(BYTE_ORDER_MARK) ? BYTE_ORDER_MARK : '';
  const withMark = (after: string | undefined) => (after?.startsWith(mark) === false ? mark + after : after);
  const text = before?.slice(mark.length);
  // Where no line ends as on Windows, a model that writes one means it.
  if (!text?.includes('\r\n')) return { target, before, after: withMark(change(text)), isKnown };
  const after = change(text.replace(LINE_END, '\n'));
  return { target, before, after: withMark(after && keepLineEnds(after, text, LINE_END)), isKnown };
}

/** The person may go on with a file at any time, also while they are asked. */
async function refuseChanged({ target, before }: FileChangePlan, done: readonly FileChangePlan[] = []): Promise<void> {
  if ((await readIfThere(target.path)) === before) return;
  const names = done.map((plan) => plan.target.name).join(', ');
  const others = names && ` Of the others, only these were changed: ${names}.`;
  throw new Error(`${target.name} has been changed meanwhile, so it was left alone. Read it again.${others}`);
}

/**
 * Asks for all files at once, then changes them. Returns the differences, what the model knows from now on, and the digests of
 * what else it left.
 */
export async function carryOut(
  context: ToolContext,
  plans: FileChangePlan[],
): Promise<{ diff: string; known: KnownFiles; left: string[] }> {
  const diff = plans.map(({ target, before, after }) => unifiedDiff(target.name, before, after)).join('');
  // Whoever is asked sees the change.
  context.report({ diff });
  await context.require({
    permission: 'edit',
    patterns: plans.map(({ target }) => target.name),
    always: ['*'],
    metadata: { filePath: plans.map(({ target }) => target.path).join(', '), diff },
  });
  for (const plan of plans) await refuseChanged(plan);
  for (const [index, plan] of plans.entries()) {
    const { target, after, formerPath } = plan;
    if (after === undefined) {
      await rm(target.path, { force: true });
    } else {
      if (formerPath) await rename(formerPath, target.path);
      await mkdir(dirname(target.path), { recursive: true });
      await replaceFile(target.path, after, { fsync: false, check: () => refuseChanged(plan, plans.slice(0, index)) });
      void flushSoon(target.path);
    }
  }
  const known: KnownFiles = {};
  const left: string[] = [];
  for (const { target, after, isKnown } of plans) {
    if (after === undefined) continue;
    if (isKnown) known[target.path] = digestOf(after);
    else left.push(digestOf(after));
  }
  return { diff, known, left };
}
