import { randomBytes } from 'node:crypto';

type IdPrefix = 'ses' | 'msg' | 'prt' | 'per' | 'que' | 'call' | 'att';

let lastTime = 0;
let countInTime = 0;

/** Ids sort by the time at which they were made, as plain text. */
export function createId(prefix: IdPrefix): string {
  const now = Math.max(Date.now(), lastTime);
  countInTime = now === lastTime ? countInTime + 1 : 0;
  lastTime = now;
  const time = now.toString(36).padStart(9, '0') + countInTime.toString(36).padStart(4, '0');
  return `${prefix}_${time}${BigInt(`0x${randomBytes(5).toString('hex')}`)
    .toString(36)
    .padStart(8, '0')}`;
}
