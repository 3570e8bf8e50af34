type Prefix = 'ses' | 'msg' | 'prt' | 'per' | 'que' | 'call' | 'att';

let lastTime = 0;
let countInTime = 0;

export const timeOfAgentId = (id: string): number => Number.parseInt(id.split('_')[1]?.slice(0, 9) ?? '', 36) || 0;

/** Ids of the agent server sort by time as plain text: by the given one, or else by that at which they were made. */
export function createAgentId(prefix: Prefix, givenTime?: number): string {
  const now = givenTime ?? Math.max(Date.now(), lastTime);
  countInTime = now === lastTime ? countInTime + 1 : 0;
  lastTime = now;
  const time = now.toString(36).padStart(9, '0') + countInTime.toString(36).padStart(4, '0');
  const random = crypto.getRandomValues(new Uint8Array(8));
  return `${prefix}_${time}${Array.from(random, (byte) => (byte % 36).toString(36)).join('')}`;
}
