/*
 * Shares the id of the message to which the chat is being taken back. Buttons set it and block
 * themselves while it stands; messages ask whether they come after it. It is cleared by the
 * caller, or by the provider once the session's revert point has reached it.
 */
import { useAuiState } from '@assistant-ui/react';
import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { useSessionRecord } from '../runtime/thread/sessionExtras';

interface PendingEdit {
  /** The message to which the chat is being taken back. */
  pendingId: string | undefined;
  setPendingId(id: string | undefined): void;
}

const PendingEditContext = createContext<PendingEdit>({ pendingId: undefined, setPendingId: () => {} });

export const usePendingEdit = (): PendingEdit => useContext(PendingEditContext);

export function PendingEditProvider({ children }: { children: ReactNode }) {
  const [pendingId, setPendingId] = useState<string>();
  const revertPoint = useSessionRecord()?.revert?.messageID;
  // Setting state during render makes React render again before the children. The check for
  // undefined prevents an endless loop when there is no revert point either.
  if (pendingId !== undefined && revertPoint === pendingId) setPendingId(undefined);
  const value = useMemo(() => ({ pendingId, setPendingId }), [pendingId]);
  return <PendingEditContext value={value}>{children}</PendingEditContext>;
}

/** Whether the message around the view is about to go. */
export function useIsAfterPendingEdit(): boolean {
  const { pendingId } = usePendingEdit();
  return useAuiState(({ thread, message }) => {
    if (pendingId === undefined) return false;
    const index = thread.messages.findIndex(({ id }) => id === pendingId);
    // An id that is not in the thread gives -1, which would otherwise put each message after it.
    // The pending message itself does not count as after.
    return index >= 0 && message.index > index;
  });
}
