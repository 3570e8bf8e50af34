import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

// V8 alone lets new objects take 32 MB while words stream, and collects old ones only when several times as much has come.
// An agent has little to do beside its model. This comes before all other code: loading that would fix the room.
setFlagsFromString('--semi-space-growth-factor=1');
setFlagsFromString('--heap-growing-percent=100');

/** Gives back what was let go of, also where it lies between what is in use. This takes some 50 ms. */
export async function returnWaste(): Promise<void> {
  setFlagsFromString('--expose-gc');
  setFlagsFromString('--compact-on-every-full-gc');
  const collect = runInNewContext('gc') as (options: { type: 'major'; execution: 'async' }) => Promise<void>;
  await collect({ type: 'major', execution: 'async' });
  setFlagsFromString('--no-compact-on-every-full-gc');
}
