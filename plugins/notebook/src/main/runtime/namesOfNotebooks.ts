import { basename } from 'node:path';
import { listNotebooks, type OpenNotebookInfo } from '@vorn/notebook-client';

/** The open notebooks that are meant, as "train.ipynb and 2 more". */
async function namesOf(socketPath: string, isMeant: (notebook: OpenNotebookInfo) => boolean) {
  const notebooks = await listNotebooks({ socketPath }).catch(() => []);
  const [first, ...others] = notebooks.filter(isMeant);
  if (!first) return undefined;
  const more = others.length > 0 ? ` and ${others.length} more` : '';
  return `${first.path ? basename(first.path) : 'a new notebook'}${more}`;
}

/** The notebooks whose cells run or wait. */
export const namesOfRunning = (socketPath: string): Promise<string | undefined> =>
  namesOf(socketPath, ({ busy }) => busy);

/** The notebooks whose unsaved words the disk refuses. */
export const namesOfRefused = (socketPath: string): Promise<string | undefined> =>
  namesOf(socketPath, ({ unsaved, keepProblem }) => unsaved && Boolean(keepProblem));
