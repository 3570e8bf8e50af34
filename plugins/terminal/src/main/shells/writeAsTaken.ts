import { writeSync } from 'node:fs';

/** A program that reads has enough until then, and one that does not costs next to nothing. */
const PAUSE_MS = 16;

/**
 * Writes to a terminal as much as it takes, and the rest as its program reads on. The library would wait for that, and all
 * else with it: a program that answers what it reads only goes on when somebody reads its answers.
 */
export function writeAsTaken(descriptor: number, isOpen: () => boolean): (text: string) => void {
  const waiting: Buffer[] = [];
  const goOn = () => {
    while (waiting[0] && isOpen()) {
      waiting[0] = waiting[0].subarray(offer(descriptor, waiting[0]));
      if (waiting[0].length > 0) return void setTimeout(goOn, PAUSE_MS);
      waiting.shift();
    }
  };
  return (text) => {
    if (waiting.push(Buffer.from(text)) === 1) goOn();
  };
}

/** Answers how many bytes were taken. */
function offer(descriptor: number, bytes: Buffer): number {
  try {
    return writeSync(descriptor, bytes);
  } catch {
    // It is full, or has ended: whoever reads it hears of that.
    return 0;
  }
}
