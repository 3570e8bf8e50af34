import { runInNewContext } from 'node:vm';

const LIMIT_MS = 3000;

/**
 * Does something at once, or fails with the complaint when it takes too long: comparing some texts with some expressions
 * would take years, and nothing else could be done meanwhile.
 */
export function withinTime<Result>(complaint: string, work: () => Result): Result {
  try {
    return runInNewContext('work()', { work }, { timeout: LIMIT_MS }) as Result;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ERR_SCRIPT_EXECUTION_TIMEOUT') throw error;
    throw new Error(complaint, { cause: error });
  }
}
