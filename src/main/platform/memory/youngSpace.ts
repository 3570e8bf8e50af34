import { setFlagsFromString } from 'node:v8';
import type { Worker } from 'node:worker_threads';

/**
 * Else V8's space for young objects grows to 32 MB, which it keeps: at the start, and again when agents write. The program
 * needs hardly more of the processor with a small one.
 */
export const holdYoungSpace = () => setFlagsFromString('--semi-space-growth-factor=1');

/** Holds it from now on. V8 takes its own number again whenever a thread begins. */
export function keepYoungSpaceSmall(): void {
  holdYoungSpace();
  process.on('worker', (worker: Worker) => void worker.once('online', holdYoungSpace));
}
