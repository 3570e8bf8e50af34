/*
 * Translates the chat kit's thread operations into requests for agent sessions, with the session
 * id as both remoteId and externalId. Titles are read through getTitle, which rename uses to skip
 * a needless request and generateTitle to answer without asking the server. Both initialize and
 * fetch pass what they know of the session to getSessionClient, while the other operations pass
 * the id alone.
 */
import type { RemoteThreadListAdapter } from '@assistant-ui/react';
import type { AgentSession } from '@vorn/agent-client';
import type { ChatRuntimeBackend } from '../backend/createChatRuntimeBackend';

type ThreadItem = Awaited<ReturnType<RemoteThreadListAdapter['fetch']>>;
type TitleStream = Awaited<ReturnType<RemoteThreadListAdapter['generateTitle']>>;
type TitleChunk = TitleStream extends ReadableStream<infer Chunk> ? Chunk : never;

const toThreadItem = ({ id, title, time }: AgentSession): ThreadItem => ({
  status: typeof time?.archived === 'number' ? 'archived' : 'regular',
  remoteId: id,
  externalId: id,
  title,
});

/** Lets the chat kit open, create and rename agent sessions as its threads. */
export function createSessionThreadListAdapter(
  backend: Pick<ChatRuntimeBackend, 'getSessionClient' | 'initializeSession' | 'listSessionPage'>,
  getTitle: (sessionId: string) => string | undefined = () => undefined,
): RemoteThreadListAdapter {
  const titleOf = (id: string) => getTitle(id)?.trim() ?? '';
  const sessionOf = (id: string) => backend.getSessionClient({ id }).session;
  // toThreadItem counts only a numeric time as archived, so null stands for a regular thread.
  const setArchived = async (sessionID: string, archived: number | null) => {
    await sessionOf(sessionID).update({ sessionID, time: { archived } });
  };

  return {
    async list({ after } = {}) {
      const { sessions, nextCursor } = await backend.listSessionPage(after === undefined ? {} : { after });
      // Sessions with a parent are left out, so a page may give fewer threads than it has
      // sessions, or none, and still have a nextCursor.
      const threads = sessions.filter(({ parentID }) => !parentID).map(toThreadItem);
      return { threads, ...(nextCursor !== undefined && { nextCursor }) };
    },
    async rename(sessionID, title) {
      // An unknown title reads as '' here, so a new non-empty title is then sent.
      if (titleOf(sessionID) === title) return;
      await sessionOf(sessionID).update({ sessionID, title });
    },
    archive: (id) => setArchived(id, Date.now()),
    unarchive: (id) => setArchived(id, null),
    async delete(sessionID) {
      await sessionOf(sessionID).delete({ sessionID });
    },
    async initialize() {
      const { id, directory } = await backend.initializeSession();
      if (!id) throw new Error('Failed to create VazuReza session');
      backend.getSessionClient({ id, ...(directory !== undefined && { directory }) });
      return { remoteId: id, externalId: id };
    },
    // The agent server gives chats their titles; the kit only hears the one that there is.
    async generateTitle(id) {
      const title = titleOf(id);
      // The empty path opens a part at the top; the path [0] then addresses that first part.
      const chunks = [
        { type: 'part-start', path: [], part: { type: 'text' } },
        { type: 'text-delta', path: [0], textDelta: title },
        { type: 'part-finish', path: [0] },
      ] as TitleChunk[];
      return new ReadableStream<TitleChunk>({
        start(controller) {
          // Without a title the stream closes with no chunk, so the kit is not handed an empty
          // text part.
          if (title !== '') for (const chunk of chunks) controller.enqueue(chunk);
          controller.close();
        },
      }) as TitleStream;
    },
    async fetch(sessionID) {
      const { data: session } = await sessionOf(sessionID).get({ sessionID });
      // A response without a session becomes an error here, before its fields are read for the
      // thread.
      if (!session?.id) throw new Error('VazuReza session not found');
      backend.getSessionClient(session);
      return toThreadItem(session);
    },
  };
}
