import type { RuntimeState } from '@vorn/notebook-client/protocol';
import { useSyncExternalStore } from 'react';
import { useNotebookPage } from '../useNotebookPage';
import type { PageSession, PageState } from './PageSession';

export const usePageState = (session: PageSession): PageState =>
  useSyncExternalStore(session.subscribe, session.getState);

/** One fact of the notebook's Python and file. */
export function useRuntimeState<Value>(read: (state: RuntimeState) => Value): Value {
  const { client } = useNotebookPage();
  return useSyncExternalStore(client.onStateChange, () => read(client.state));
}

/** Whether cells run, or wait for that. */
export const useIsBusy = (): boolean =>
  useRuntimeState(({ runs }) => Object.values(runs).some(({ status }) => status !== 'done'));
