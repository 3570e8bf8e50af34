import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { returnFreeMemory } from './returnFreeMemory';

type Collect = (options: { type: 'major'; execution: 'async' }) => Promise<void>;

/** Made once: the context that it comes from is never let go of. */
let collect: Collect | undefined;

/** Has V8 let go of what nobody needs any more, and gives the room back to the system. */
export async function collectWaste(): Promise<void> {
  setFlagsFromString('--expose-gc');
  collect ??= runInNewContext('gc') as Collect;
  await collect({ type: 'major', execution: 'async' });
  await returnFreeMemory();
}
