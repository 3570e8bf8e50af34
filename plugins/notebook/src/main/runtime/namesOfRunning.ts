import { basename } from 'node:path';
import { listNotebooks } from '@vorn/notebook-client';

/** The notebooks whose cells run or wait, as "train.ipynb and 2 more". */
export async function namesOfRunning(socketPath: string): Promise<string | undefined> {
  const notebooks = await listNotebooks({ socketPath }).catch(() => []);
  const [first, ...others] = notebooks.filter(({ busy }) => busy);
  if (!first) return undefined;
  const more = others.length > 0 ? ` and ${others.length} more` : '';
  return `${first.path ? basename(first.path) : 'a new notebook'}${more}`;
}
