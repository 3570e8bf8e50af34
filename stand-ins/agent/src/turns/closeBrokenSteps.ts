import { setImmediate } from 'node:timers/promises';
import type { Reverts } from '../sessions/Reverts';
import type { Sessions } from '../sessions/Sessions';
import type { Snapshots } from '../sessions/Snapshots';
import type { Turns } from './Turns';

type Services = { sessions: Sessions; snapshots: Snapshots; reverts: Reverts; turns: Turns };

/**
 * Notes what the agent did to the files before it ended suddenly. What the person deletes or moves from now on leaves no time
 * of its own, and would count as the agent's.
 */
export async function closeBrokenSteps({ sessions, snapshots, reverts, turns }: Services): Promise<void> {
  for (const { id, directory, parentID, time } of sessions.list()) {
    // There may be thousands, and others wait for an answer.
    await setImmediate();
    if (snapshots.isClosed) return;
    // What a subagent did belongs to its parent. A turn that has begun since looks itself.
    if (parentID || turns.statuses(directory)[id]) continue;
    const close = async () => {
      // The end of a turn makes its session newer than all messages.
      if (sessions.messages(id).writtenAt > time.updated) await turns.closeBrokenStep(id);
    };
    await reverts.run(id, close).catch((error: unknown) => {
      console.error(`What the agent last did in ${id} is not known:`, error);
    });
  }
}
