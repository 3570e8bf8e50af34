import { openRepairedStore, type PluginStorage } from '@vorn/kernel';
import { z } from 'zod';
import { type ChatEntries, isWorking, needsAttention } from './chatActivity';

/** By chat: when its last turn ended, or that one was under way. */
const SavedEnds = z.record(z.string(), z.union([z.number(), z.literal('working')]));
type SavedEnds = z.infer<typeof SavedEnds>;

/** Keeps when the turns of chats ended, so that what nobody has seen yet is still news after the next start. */
export class TurnEnds {
  readonly #store;
  #saved: SavedEnds;

  constructor(storage: Pick<PluginStorage, 'kv'>) {
    this.#store = openRepairedStore<{ chats: SavedEnds }>(storage, {
      namespace: 'turn-ends',
      fields: { chats: SavedEnds },
      defaults: { chats: {} },
    });
    this.#saved = this.#store.get('chats');
  }

  /** A turn that was under way ended with the program, unseen. */
  ofLastRun(now: number): [chatId: string, completedAt: number][] {
    return Object.entries(this.#saved).map(([id, end]) => [id, end === 'working' ? now : end]);
  }

  /** Writes only when a turn has begun or ended. */
  keep(chats: ChatEntries): void {
    const ends: SavedEnds = {};
    for (const [id, { info, activity }] of chats) {
      // The chat of the program's last run may not have been listed yet.
      if (info && info.parentId !== null) continue;
      if (isWorking(activity) || needsAttention(activity)) ends[id] = 'working';
      else if (activity.completedAt !== undefined) ends[id] = activity.completedAt;
    }
    const ids = Object.keys(ends);
    const isSame = ids.length === Object.keys(this.#saved).length && ids.every((id) => ends[id] === this.#saved[id]);
    if (isSame) return;
    this.#saved = ends;
    this.#store.set({ chats: ends });
  }
}
