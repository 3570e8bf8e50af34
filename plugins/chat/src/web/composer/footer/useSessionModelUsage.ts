/*
 * Keeps the usage view of the open chat current. The messages give figures at once; a query asks
 * the server for its totals and its split by model, and `buildUsageView` prefers those when they
 * are there. The query runs again whenever its key changes, which is how a finished answer or a
 * changed chat reaches the display.
 */
import { useAuiState } from '@assistant-ui/react';
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useDomainState } from '@vorn/kernel/react';
import { chatsObject, type ServerConnection } from '@vorn/plugin-core/contracts';
import { useState } from 'react';
import { directoryClient } from '../../runtime/backend/AgentClientCache';
import { useAgentServerConnection } from '../../runtime/service/useAgentServerConnection';
import { useSessionExtrasValue, useSessionRecord } from '../../runtime/thread/sessionExtras';
import { useChatModelSelection } from '../../selection/modelSelection';
import { useLocalModelNames } from '../../selection/useLocalModelNames';
import { useComposerPlace } from '../../common/composerContext';
import {
  buildUsageView,
  createFiguresReader,
  NO_FIGURES,
  normalizeSessionModelUsage,
  type UsageView,
} from './usageFigures';

/**
 * Answers null where there are no figures, because the query library does not accept undefined as
 * data. A failure ends as null too, so the query does not enter its error state.
 */
async function fetchSessionModelUsage(connection: ServerConnection, directory: string, sessionID: string) {
  try {
    const { data } = await directoryClient(connection, directory).vorncode.sessionModelUsage({ sessionID });
    return normalizeSessionModelUsage(data) ?? null;
  } catch {
    // The messages have figures of their own.
    return null;
  }
}

/** What the chat has used; undefined while it has not begun. */
export function useSessionModelUsage(): UsageView | undefined {
  const session = useSessionRecord();
  const remoteId = useAuiState(({ threadListItem }) => threadListItem.remoteId);
  const isNew = useAuiState(({ thread, threadListItem }) => !thread.messages.length && threadListItem.status === 'new');
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  const { connection } = useAgentServerConnection();
  const { model, catalog } = useChatModelSelection();
  const place = useComposerPlace();
  // React calls the function once and keeps the reader it returns. A new reader on each render
  // would forget what it compared last.
  const [readFigures] = useState(createFiguresReader);
  const messages = useSessionExtrasValue(({ state }) => readFigures(state)) ?? NO_FIGURES;

  // The record's id comes first, the thread's remote id second; either counts only with the
  // session prefix.
  const sessionID = [session?.id, remoteId].find((id) => id?.startsWith('ses_'));
  // With `||` an empty directory also falls through to the next candidate.
  const directory = session?.directory || place.directory || connection?.globalDirectory;
  // Joins update time and status into one string, so a change of either changes the query key;
  // empty while the chat is not listed.
  const stamp = useDomainState(chatsObject, ({ chats }) => {
    const chat = sessionID === undefined ? undefined : chats[sessionID];
    return chat ? `${chat.updatedAt}:${chat.activity.status}` : '';
  });
  // Newest reply, running state and stamp are not sent to the server; they are in the key only to
  // cause a new request. The previous data stays as a placeholder meanwhile, so the figures do not
  // drop out between two answers.
  const { data } = useQuery({
    queryKey: [
      'vorn.chat',
      'session-model-usage',
      sessionID,
      directory,
      messages.newestId,
      isRunning,
      stamp,
      connection?.baseUrl,
    ],
    enabled: !isNew && connection !== undefined && sessionID !== undefined && !!directory,
    // The assertions rest on `enabled`, which holds the query back until all three values are
    // there.
    queryFn: () => fetchSessionModelUsage(connection!, directory!, sessionID!),
    // Each answer of the agent asks anew; nobody comes back to the old ones.
    gcTime: 10_000,
    retry: false,
    refetchOnWindowFocus: false,
    placeholderData: keepPreviousData,
  });
  const withNames = useLocalModelNames();
  // Stands below all hooks, since React needs the same hooks on each render.
  if (isNew) return undefined;
  // Null after a failure and undefined before the first answer both lead to the messages' figures.
  const view = buildUsageView({ usage: data ?? undefined, messages, model, catalog });
  return { ...view, lines: view.lines.map((line) => ({ ...line, model: withNames(line.model) })) };
}
