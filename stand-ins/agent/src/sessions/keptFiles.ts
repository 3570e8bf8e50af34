import { existsSync } from 'node:fs';
import { dirname } from 'node:path';
import type { AgentEventProperties } from '@vorn/agent-client';
import { messageOf } from '../http/errors';
import { replaceFile } from './files';

const RETRY_MS = 2000;

/** Files that could not be written, with what they are to hold. */
const unwritten = new Map<string, () => string | undefined>();
export const isUnwritten = (path: string): boolean => unwritten.has(path);
let retry: NodeJS.Timeout | undefined;

type SaveProblem = AgentEventProperties['sessions.unsaved'];
let saveProblem: SaveProblem = { reason: null };
const listeners = new Set<(problem: SaveProblem) => void>();

/** Why something that was said is not on the disk yet. */
export const chatSaveProblem = {
  current: (): SaveProblem => saveProblem,
  subscribe(listener: (problem: SaveProblem) => void): () => void {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
};

function setSaveProblem(reason: string | null): void {
  saveProblem = { reason };
  for (const listener of listeners) listener(saveProblem);
}

/**
 * Writes what memory already holds. On a full disk the agent goes on all the same: once there is room again, the file is
 * written as a whole. `text` is all that it is to hold then; undefined where it is gone.
 */
export function keepFile(path: string, text: () => string | undefined, write = () => replaceFile(path, text() ?? '')) {
  if (unwritten.has(path)) return;
  try {
    write();
  } catch (error) {
    console.error(`"${path}" can't be written yet:`, error);
    if (unwritten.size === 0) setSaveProblem(messageOf(error));
    unwritten.set(path, text);
    retry ??= setInterval(writeUnwritten, RETRY_MS).unref();
  }
}

export function writeUnwritten(): void {
  for (const [path, textOf] of unwritten) {
    try {
      const text = textOf();
      // Sessions that were deleted meanwhile must not come back.
      if (text !== undefined && existsSync(dirname(path))) replaceFile(path, text);
      unwritten.delete(path);
    } catch {
      // There is still no room for this one.
    }
  }
  if (unwritten.size > 0 || !retry) return;
  clearInterval(retry);
  retry = undefined;
  setSaveProblem(null);
}
