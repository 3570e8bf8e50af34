/*
 * Derives what the chat's subagents are doing from the session's state and shares it through a
 * context, along with operations to stop one or all of them. The list of activities keeps its
 * identity while its content stays equal, so the context value does not change with every render.
 * The operations are created once and read the current activities, connection and session from a
 * ref. Sessions being stopped are marked in state for as long as the request takes.
 */
import { useDomainObject } from '@vorn/kernel/react';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { toast } from '@vorn/ui';
import { createContext, type ReactNode, useContext, useMemo, useRef, useState } from 'react';
import { useChatInteractions } from '../../pending/ChatInteractionsProvider';
import { directoryClient } from '../../runtime/backend/AgentClientCache';
import { useAgentServerConnection } from '../../runtime/service/useAgentServerConnection';
import { useSessionExtrasValue } from '../../runtime/thread/sessionExtras';
import { isSubagentActive, type SubagentActivity, subagentActivities } from './subagentActivity';

interface SubagentActivityValue {
  activities: readonly SubagentActivity[];
  activityByToolCallId: ReadonlyMap<string, SubagentActivity>;
  hasActiveSubagents: boolean;
  /** The sessions that are being stopped. */
  stoppingIds: ReadonlySet<string>;
  stopSubagent(subagent: Pick<SubagentActivity, 'childSessionId' | 'directory'>): Promise<void>;
  stopAllSubagents(): Promise<void>;
}

/**
 * Used outside a provider, where stopping resolves without doing anything.
 */
const nothing = () => Promise.resolve();

export const SubagentActivityContext = createContext<SubagentActivityValue>({
  activities: [],
  activityByToolCallId: new Map(),
  hasActiveSubagents: false,
  stoppingIds: new Set(),
  stopSubagent: nothing,
  stopAllSubagents: nothing,
});

/** What the subagents of the chat around the view do, and how to stop them. */
export const useSubagentActivity = (): SubagentActivityValue => useContext(SubagentActivityContext);

/**
 * Compares position by position, so the same activities in another order count as a change.
 */
const areSame = (one: readonly SubagentActivity[], other: readonly SubagentActivity[]) =>
  one.length === other.length &&
  one.every((activity, index) => JSON.stringify(activity) === JSON.stringify(other[index]));

/** The list keeps its identity while nothing in it changes: every row of the transcript reads it. */
function useActivities(): readonly SubagentActivity[] {
  const { permissions } = useChatInteractions();
  const shown = new Set(permissions.map(({ id }) => id));
  const state = useSessionExtrasValue((extras) => extras.state);
  const held = useRef<readonly SubagentActivity[]>([]);
  const current = state ? subagentActivities(state, (id) => shown.has(id)) : [];
  if (!areSame(held.current, current)) held.current = current;
  return held.current;
}

export function SubagentActivityProvider({ children }: { children: ReactNode }) {
  const activities = useActivities();
  const chats = useDomainObject(chatsObject);
  const { connection } = useAgentServerConnection();
  const session = useSessionExtrasValue((extras) => extras.session);
  const [stoppingIds, setStoppingIds] = useState<ReadonlySet<string>>(new Set());
  const latest = useRef({ activities, chats, connection, session });
  // Refreshed on each render. The operations below are memoized without dependencies and would
  // otherwise keep working with the values of the first render.
  latest.current = { activities, chats, connection, session };

  const operations = useMemo(() => {
    async function abort(id: string, folder: string | undefined): Promise<void> {
      const now = latest.current;
      // A session that the chats object knows is stopped through that object. Any other goes to
      // the agent server directly, which takes a connection and a directory: the subagent's own,
      // or else that of the chat's session.
      if (now.chats?.getState().chats[id]) return now.chats.methods.abort({ id });
      const directory = folder ?? now.session?.directory;
      if (!now.connection || directory === undefined) throw new Error('');
      await directoryClient(now.connection, directory).session.abort({ sessionID: id });
    }
    // The marked ids need not include the one that is aborted: stopping all aborts the chat's
    // session but marks its active subagents.
    async function stop(id: string, folder: string | undefined, marked: readonly string[], failure: string) {
      setStoppingIds((ids) => new Set([...ids, ...marked]));
      try {
        await abort(id, folder);
      } catch (error) {
        // Something thrown that is not an Error, or an Error without a message, falls back to the
        // caller's text.
        toast.error((error instanceof Error && error.message) || failure);
      }
      // Reached after a failure too, because the error ends in the toast; the row can then be
      // stopped again. Filtering the newest set keeps the marks of other sessions that are still
      // being stopped.
      setStoppingIds((ids) => new Set([...ids].filter((one) => !marked.includes(one))));
    }
    const stopSubagent: SubagentActivityValue['stopSubagent'] = ({ childSessionId, directory }) =>
      stop(childSessionId, directory, [childSessionId], 'Could not stop subagent');
    return {
      stopSubagent,
      async stopAllSubagents() {
        const now = latest.current;
        const active = now.activities.filter(({ status }) => isSubagentActive(status));
        const ids = active.map(({ childSessionId }) => childSessionId);
        // With a session, a single abort is sent for it. Without one, each active subagent is
        // stopped on its own, with its own mark and its own toast on failure.
        if (now.session) await stop(now.session.id, now.session.directory, ids, 'Could not stop subagents');
        else await Promise.all(active.map(stopSubagent));
      },
    };
  }, []);

  // Should two activities share a tool call id, the map keeps the later one.
  const value = useMemo(
    () => ({
      activities,
      activityByToolCallId: new Map(activities.map((activity) => [activity.toolCallId, activity])),
      hasActiveSubagents: activities.some(({ status }) => isSubagentActive(status)),
      stoppingIds,
      ...operations,
    }),
    [activities, stoppingIds, operations],
  );
  return <SubagentActivityContext value={value}>{children}</SubagentActivityContext>;
}
