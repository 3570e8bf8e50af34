/** How many chats the agent server is asked for at a time. */
export const CHATS_PER_PAGE = 100;

type Page = { id?: string; time?: { updated?: number } }[];

/**
 * All root chats, page by page. Chats that were updated at the same moment can lie on both sides of a page's end: the
 * next page begins at that moment, and only when a whole page shares it, after it.
 */
export async function listAllChats<Item extends Page[number]>(
  readPage: (cursor: number | undefined) => Promise<Item[]>,
): Promise<Item[]> {
  const found = new Map<string, Item>();
  let cursor: { time: number; isInclusive: boolean } | undefined;
  for (;;) {
    const page = await readPage(cursor && (cursor.isInclusive ? cursor.time + 1 : cursor.time));
    for (const item of page) if (item.id && !found.has(item.id)) found.set(item.id, item);
    const time = page.at(-1)?.time?.updated;
    if (page.length < CHATS_PER_PAGE || time === undefined) return [...found.values()];
    cursor = { time, isInclusive: !(cursor?.isInclusive && cursor.time === time) };
  }
}
