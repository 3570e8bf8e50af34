import { createContext, runInContext } from 'node:vm';

const LIMIT_MS = 3000;

/** Where the work is called from. A new one each time would take longer than most work does. */
const caller: { work?: () => unknown } = createContext({});

/**
 * Does something at once, or fails with the complaint when it takes too long: comparing some texts with some expressions
 * would take years, and nothing else could be done meanwhile.
 */
export function withinTime<Result>(complaint: string, work: () => Result): Result {
  caller.work = work;
  try {
    return runInContext('work()', caller, { timeout: LIMIT_MS }) as Result;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ERR_SCRIPT_EXECUTION_TIMEOUT') throw error;
    throw new Error(complaint, { cause: error });
  } finally {
    delete caller.work;
  }
}
