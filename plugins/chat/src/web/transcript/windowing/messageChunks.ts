/** The browser asks of each chunk in each frame whether it is in view, also of those in hidden chats. */
const CHUNK_SIZE = 25;

export interface MessageChunk {
  key: string;
  /** The place of its first message in the chat. */
  start: number;
  ids: readonly string[];
}

const isSame = (one: MessageChunk | undefined, other: MessageChunk) =>
  one?.start === other.start &&
  one.ids.length === other.ids.length &&
  one.ids.every((id, index) => id === other.ids[index]);

/**
 * Parts a chat's messages into chunks. Earlier messages that come before them and later ones after them leave them as
 * they are: they are counted from the message that was first when the chat was first shown.
 */
export function createChunker(): (ids: readonly string[]) => MessageChunk[] {
  let anchor: string | undefined;
  let known = new Map<string, MessageChunk>();
  return (ids) => {
    if (anchor === undefined || !ids.includes(anchor)) anchor = ids[0];
    const anchorIndex = anchor === undefined ? 0 : ids.indexOf(anchor);
    const chunks: MessageChunk[] = [];
    for (let start = 0; start < ids.length;) {
      const number = Math.floor((start - anchorIndex) / CHUNK_SIZE);
      const end = anchorIndex + (number + 1) * CHUNK_SIZE;
      const chunk = { key: `${anchor}:${number}`, start, ids: ids.slice(start, end) };
      const before = known.get(chunk.key);
      chunks.push(before && isSame(before, chunk) ? before : chunk);
      start = end;
    }
    known = new Map(chunks.map((chunk) => [chunk.key, chunk]));
    return chunks;
  };
}
