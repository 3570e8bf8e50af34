import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { ifMissing } from '@vorn/kernel';
import { chatSaveProblem } from './keptFiles';
import type { Snapshots } from './Snapshots';

const LOOK_MS = 10 * 60 * 1000;
/** A database that changes in each step of a night would fill the disk. */
const MOST_UNPACKED_BYTES = 1024 ** 3;
/** What can be the name of a state. Whatever else looks like one does no harm. */
const NAME = /"([0-9a-f]{40}|[0-9a-f]{64})"/g;

/** All states of files that a session could return to. */
async function statesOfSessions(folder: string): Promise<Set<string>> {
  const states = new Set<string>();
  for (const session of await readdir(folder).catch(ifMissing([]))) {
    for (const place of [join(folder, session), join(folder, session, 'messages')]) {
      const entries = await readdir(place, { withFileTypes: true }).catch(ifMissing([]));
      for (const entry of entries.filter((each) => each.isFile())) {
        // One that is deleted meanwhile needs nothing.
        const text = await readFile(join(place, entry.name), 'utf8').catch(ifMissing(''));
        for (const [, state] of text.matchAll(NAME)) states.add(state!);
      }
    }
  }
  return states;
}

export const packSnapshots = (
  sessions: string,
  snapshots: Snapshots,
  { isAtRest = true, mostUnpacked = MOST_UNPACKED_BYTES } = {},
): Promise<void> => snapshots.pack(() => statesOfSessions(sessions), { isAtRest, mostUnpacked });

/** Packs the states of files, most of them while no session works. Answers how to end that. */
export function packNowAndThen(sessions: string, snapshots: Snapshots, isAtRest: () => boolean): () => void {
  let isPacking = false;
  const look = async () => {
    // What could not be written yet may name states, too.
    if (isPacking || chatSaveProblem.current().reason !== null) return;
    isPacking = true;
    await packSnapshots(sessions, snapshots, { isAtRest: isAtRest() }).catch((error: unknown) => {
      console.error('The states of files could not be packed:', error);
    });
    isPacking = false;
  };
  const timer = setInterval(() => void look(), LOOK_MS).unref();
  return () => clearInterval(timer);
}
