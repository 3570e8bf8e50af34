import { hostServicesOf, keepDamagedCopy, messageOf, type PluginSdk } from '@vorn/kernel';
import { z } from 'zod';
import { Board, defaultBoard } from '../contracts';

/** The board as it lies on the disk, of this program and of earlier ones. */
const StoredBoard = z.object({
  version: z.literal(1),
  state: Board,
  /** The board of the earlier app was looked for, or is no longer wanted. */
  importedFromOrigin: z.boolean().catch(false),
});
type StoredBoard = z.infer<typeof StoredBoard>;

interface BoardRecord extends Omit<StoredBoard, 'version'> {
  version: number;
  /** The same of the board that was kept under the plugin's previous id. */
  adoptedPrevious?: boolean;
}

/** Answers an earlier board's text, or null when there is none. */
export type ReadEarlierBoard = (sdk: PluginSdk) => Promise<string | null>;

export interface EarlierBoards {
  readPreviousBoard?: ReadEarlierBoard;
  readOriginBoard?: ReadEarlierBoard;
}

const NAMESPACE = 'board';

/** Opens the board's file. What cannot be read there is shown as the default board, and stays until the next change. */
export function openBoardFile(sdk: PluginSdk) {
  const { storage } = hostServicesOf(sdk);
  const store = storage.kv<BoardRecord>({
    namespace: NAMESPACE,
    defaults: { version: 1, state: defaultBoard, importedFromOrigin: false },
  });

  function read(): Board {
    const { success, data } = StoredBoard.safeParse(store.snapshot());
    if (success) return data.state;
    sdk.logger.warn('The stored board is invalid; showing the default board until it changes.');
    return defaultBoard;
  }

  /** Replaces the board. One that a later version wrote, or somebody by hand, is kept beside the file first. */
  function write(record: Partial<BoardRecord>): void {
    const stored = store.snapshot();
    if (!StoredBoard.safeParse(stored).success) keepDamagedCopy(storage, NAMESPACE, stored);
    store.set({ version: 1, ...record });
  }

  /** Undefined: it could not be read, and is tried again at the next start. */
  async function readEarlier(what: string, readText: ReadEarlierBoard): Promise<StoredBoard | null | undefined> {
    let text: string | null;
    try {
      text = await readText(sdk);
    } catch (error) {
      sdk.logger.warn(`Could not read ${what}; trying again next time: ${messageOf(error)}`);
      return undefined;
    }
    try {
      return StoredBoard.safeParse(JSON.parse(text ?? 'null')).data ?? null;
    } catch {
      return null;
    }
  }

  return {
    read,
    /** After a change by hand no earlier board is taken over any more. */
    save: (state: Board) => write({ state, importedFromOrigin: true, adoptedPrevious: true }),

    /** Takes over the board of the plugin's previous id, else that of the earlier app: each once. */
    async adoptEarlierBoards({ readPreviousBoard, readOriginBoard }: EarlierBoards): Promise<void> {
      if (readPreviousBoard && store.get('adoptedPrevious') !== true) {
        const previous = await readEarlier("the previous id's board", readPreviousBoard);
        if (previous) {
          write({ state: previous.state, importedFromOrigin: previous.importedFromOrigin, adoptedPrevious: true });
        } else if (previous === null) {
          store.set({ adoptedPrevious: true });
        }
      }
      if (readOriginBoard && store.get('importedFromOrigin') !== true) {
        const origin = await readEarlier("origin's board", readOriginBoard);
        if (origin !== undefined) write({ state: origin?.state ?? read(), importedFromOrigin: true });
      }
    },
  };
}
