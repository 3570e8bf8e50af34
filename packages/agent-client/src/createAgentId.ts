type Prefix = 'ses' | 'msg' | 'prt' | 'per' | 'que' | 'call' | 'att';

let lastTime = 0;
let countInTime = 0;

/** Ids of the agent server sort by the time at which they were made, as plain text. */
export function createAgentId(prefix: Prefix): string {
  const now = Math.max(Date.now(), lastTime);
  countInTime = now === lastTime ? countInTime + 1 : 0;
  lastTime = now;
  const time = now.toString(36).padStart(9, '0') + countInTime.toString(36).padStart(4, '0');
  const random = crypto.getRandomValues(new Uint8Array(8));
  return `${prefix}_${time}${Array.from(random, (byte) => (byte % 36).toString(36)).join('')}`;
}
