/** The browser asks of each chunk in each frame whether it is in view, also of those in hidden chats. */
const CHUNK_SIZE = 25;

export interface MessageChunk {
  key: string;
  /** The place of its first message, counted from the origin: it stays when older history arrives. */
  start: number;
  ids: readonly string[];
}

const isSame = (one: MessageChunk | undefined, other: MessageChunk) =>
  one?.start === other.start &&
  one.ids.length === other.ids.length &&
  one.ids.every((id, index) => id === other.ids[index]);

/**
 * Parts a chat's messages into chunks. What comes before them or after them, or is taken back, leaves the others as they
 * are: they are counted from the message that was first when the chat was first shown, also once that is gone.
 */
export function createChunker(): (ids: readonly string[]) => { chunks: MessageChunk[]; origin: number } {
  let known = new Map<string, MessageChunk>();
  let before: readonly string[] = [];
  let name = '';
  let origin = 0;
  return (ids) => {
    const present = new Set(ids);
    const shared = before.findIndex((id) => present.has(id));
    if (shared < 0) [name, origin] = [ids[0] ?? '', 0];
    else origin += ids.indexOf(before[shared] ?? '') - shared;
    before = ids;
    const chunks: MessageChunk[] = [];
    for (let start = 0; start < ids.length;) {
      const number = Math.floor((start - origin) / CHUNK_SIZE);
      const end = origin + (number + 1) * CHUNK_SIZE;
      const chunk = { key: `${name}:${number}`, start: start - origin, ids: ids.slice(start, end) };
      const same = known.get(chunk.key);
      chunks.push(same && isSame(same, chunk) ? same : chunk);
      start = end;
    }
    known = new Map(chunks.map((chunk) => [chunk.key, chunk]));
    return { chunks, origin };
  };
}
