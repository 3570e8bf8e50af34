/*
 * Answers requests about sessions, from listing and changing them to reverting, moving and
 * summarizing. Most look up the session by its id and take the directory from its record, not from
 * the request. What must not overlap with a revert of the same session goes through `reverts`:
 * reverting, unreverting and moving queue up there, and summarizing waits until the queue is
 * empty. Work on files or messages begins only after the turn has been stopped or has come to
 * rest, where the route asks for that.
 */
import { z } from 'zod';
import type { EventHub } from '../events/EventHub';
import { queryFlag, queryNumber, route } from '../http/route';
import type { Routes } from '../http/route';
import type { Instances } from '../instances/Instances';
import { forkSession } from '../sessions/fork';
import { modelUsage } from '../sessions/modelUsage';
import { revertSession, unrevertSession } from '../sessions/revert';
import type { Reverts } from '../sessions/Reverts';
import type { Sessions } from '../sessions/Sessions';
import { PERSON } from '../sessions/Snapshots';
import type { Snapshots } from '../sessions/Snapshots';
import type { Turns } from '../turns/Turns';
import { metadata, permissionRules } from './sessionFields';

const DEFAULT_LIST_LENGTH = 100;

type Services = {
  sessions: Sessions;
  turns: Turns;
  instances: Instances;
  snapshots: Snapshots;
  reverts: Reverts;
  events: EventHub;
};

export function sessionRoutes({ sessions, turns, instances, snapshots, reverts, events }: Services): Routes {
  // Put together for each request, because whether snapshots are kept depends on the instance of
  // the directory.
  const revertServices = (directory: string) => ({
    sessions,
    snapshots,
    snapshotsEnabled: instances.get(directory).keepsSnapshots,
  });
  // Stops a session first and then its children, at the same time and each with its own children.
  // The children are looked up only after the parent has stopped, so that those it started until
  // then are found too.
  const stopFamily = async (sessionID: string): Promise<void> => {
    await turns.stop(sessionID);
    await Promise.all(sessions.childrenOf(sessionID).map(({ id }) => stopFamily(id)));
  };
  const session = { sessionID: z.string() };

  return {
    'experimental.session.list': route(
      {
        roots: queryFlag.optional(),
        archived: queryFlag.optional(),
        limit: queryNumber.optional(),
        cursor: queryNumber.optional(),
        search: z.string().optional(),
      },
      ({ roots, archived, limit = DEFAULT_LIST_LENGTH, cursor = Infinity, search = '' }) =>
        sessions
          .list()
          .filter(({ parentID, time, title }) => {
            const isWanted = (!roots || !parentID) && (archived || time.archived === undefined);
            // The comparison is strict, so a client goes on by passing the `updated` time of the
            // last session it got. With times 30, 20 and 10 and a limit of 2 it gets 30 and 20,
            // and with the cursor 20 then 10.
            return isWanted && time.updated < cursor && title.toLowerCase().includes(search.toLowerCase());
          })
          .sort((a, b) => b.time.updated - a.time.updated)
          .slice(0, limit),
    ),
    'session.create': route(
      {
        title: z.string().optional(),
        agent: z.string().optional(),
        model: z.strictObject({ providerID: z.string(), id: z.string(), variant: z.string().optional() }).optional(),
        metadata: metadata.optional(),
        permission: permissionRules.optional(),
      },
      ({ title = '', ...fields }, { directory }) => sessions.create({ ...fields, title, directory }),
    ),
    'session.status': route({}, (_fields, { directory }) => turns.statuses(directory)),
    'session.get': route(session, ({ sessionID }) => sessions.get(sessionID)),
    'session.update': route(
      {
        ...session,
        title: z.string().optional(),
        time: z.strictObject({ archived: z.number().nullable() }).optional(),
        metadata: metadata.optional(),
        permission: permissionRules.optional(),
      },
      ({ sessionID, time, ...changes }) => {
        const { time: known } = sessions.get(sessionID);
        // The other times are carried over, and null takes a session out of the archive: `{
        // updated: 5, archived: 9 }` becomes `{ updated: 5, archived: undefined }`, which the list
        // counts as not archived. Without `time` nothing is spread into the update.
        const archived = time && { time: { ...known, archived: time.archived ?? undefined } };
        return sessions.update(sessionID, { ...changes, ...archived });
      },
    ),
    'session.delete': route(session, async ({ sessionID }) => {
      // Read before the removal, while the record is still there.
      const { directory } = sessions.get(sessionID);
      await stopFamily(sessionID);
      sessions.remove(sessionID);
      // Collected after the removal, so the deleted session no longer counts among those that use
      // a directory.
      const others = sessions.list().map((other) => other.directory);
      // Not awaited: the answer does not wait for the cleanup, and a failure is only logged, as
      // the session is already gone.
      snapshots.forget(directory, others).catch((error: unknown) => {
        console.error(`The snapshots of ${directory} could not be removed:`, error);
      });
      return true;
    }),
    'session.messages': route(
      { ...session, limit: queryNumber.pipe(z.int().min(1)).optional(), before: z.string().optional() },
      ({ sessionID, limit = Infinity, before }, { setHeader }) => {
        const { messages, hasOlder } = sessions.messages(sessionID).page(limit, before);
        // The oldest id of this page is the `before` of the next. Of five messages a limit of 2
        // gives 4 and 5 with the cursor 4, then 2 and 3 with the cursor 2, then 1 without a
        // cursor. A page may be empty despite older ones, if its messages can't be read.
        if (hasOlder && messages[0]) setHeader('x-next-cursor', messages[0].info.id);
        return messages;
      },
    ),
    'session.abort': route(session, async ({ sessionID }) => {
      sessions.get(sessionID);
      // Children are not walked here, unlike on deletion.
      await turns.stop(sessionID);
      return true;
    }),
    'session.fork': route({ ...session, messageID: z.string() }, ({ sessionID, messageID }) =>
      forkSession(sessions.get(sessionID), messageID, sessions),
    ),
    'session.revert': route({ ...session, messageID: z.string() }, ({ sessionID, messageID }) =>
      reverts.run(sessionID, async () => {
        const { directory } = sessions.get(sessionID);
        await turns.stop(sessionID);
        await turns.closeBrokenStep(sessionID);
        // The record is fetched again, since it may have changed while the turn was being stopped
        // and its step closed.
        return revertSession(sessions.get(sessionID), messageID, revertServices(directory));
      }),
    ),
    'session.unrevert': route(session, ({ sessionID }) =>
      reverts.run(sessionID, async () => {
        const record = sessions.get(sessionID);
        return unrevertSession(record, revertServices(record.directory));
      }),
    ),
    'vorncode.moveSession': route(
      { ...session, from: z.string().min(1), to: z.string().min(1) },
      ({ sessionID, ...move }) =>
        reverts.run(sessionID, async () => {
          await turns.whenAtRest(sessionID);
          // The snapshots go first: if that fails, the session keeps its old paths.
          await snapshots.move(sessions.get(sessionID).directory, move);
          sessions.move(sessionID, move);
          return true;
        }),
    ),
    'vorncode.snapshot.noteEdit': route({ path: z.string().min(1) }, ({ path }) => {
      snapshots.noteEdit(path, PERSON);
      return true;
    }),
    'vorncode.sessionModelUsage': route(session, ({ sessionID }) => modelUsage(sessionID, sessions)),
    'vorncode.drainSession': route(
      { ...session, token: z.string().min(1) },
      async ({ sessionID, token }, { signal }) => {
        const { directory } = sessions.get(sessionID);
        // The directory was read before this wait, which may be long. The token goes back
        // unchanged in the event, so that the asker can tell its own request from others.
        await turns.whenAtRest(sessionID);
        // Whoever asked is gone and would not know the event.
        if (!signal.aborted) events.publish(directory, 'session.drained', { sessionID, token });
        return true;
      },
    ),
    'session.summarize': route(
      { ...session, providerID: z.string(), modelID: z.string() },
      async ({ sessionID, ...model }) => {
        // A failed revert does not stop the summary, as `whenOver` swallows the error. The session
        // is fetched afterwards, in the state the reverts left.
        await reverts.whenOver(sessionID);
        await turns.summarize(sessions.get(sessionID), model);
        return true;
      },
    ),
  };
}
