import { useAuiState, useThreadViewportStore } from '@assistant-ui/react';
import { useDomainState } from '@vorn/kernel/react';
import { serverObject } from '@vorn/plugin-core/contracts';
import { Button, Spinner } from '@vorn/ui';
import { type ReactNode, useEffect, useLayoutEffect } from 'react';
import { isTextKey } from '../composer/textKey';
import { useOlderHistoryStatus, useSessionExtrasValue, useSessionState } from '../runtime/thread/sessionExtras';

function StatusRow({ slot, children }: { slot: string; children: ReactNode }) {
  return (
    <div
      role="status"
      data-slot={slot}
      data-find-missing=""
      className="flex items-center justify-center gap-2 text-xs text-muted-foreground [overflow-anchor:none]"
    >
      {children}
    </div>
  );
}

function Loading({ children }: { children: string }) {
  return (
    <>
      <Spinner className="size-3" />
      {children}
    </>
  );
}

function Failed({ children }: { children: string }) {
  const refresh = useSessionExtrasValue((extras) => extras.refresh);
  return (
    <>
      {children}
      <Button variant="link" className="text-xs" onClick={() => void refresh?.()}>
        Retry
      </Button>
    </>
  );
}

/**
 * The browser holds what is read in its place when something comes before it, but not for a reader at the very top. So
 * nobody gets there while messages are still to come.
 */
function useRoomAbove(): void {
  const store = useThreadViewportStore({ optional: true });
  useEffect(() => {
    const viewport = store?.getState().element.viewport;
    if (!viewport) return undefined;
    const keepRoom = () => {
      if (viewport.scrollTop < 1) viewport.scrollTop = 1;
    };
    keepRoom();
    viewport.addEventListener('scroll', keepRoom, { passive: true });
    return () => viewport.removeEventListener('scroll', keepRoom);
  }, [store]);
}

const FIELDS = 'input, textarea, [contenteditable]:not([contenteditable="false"])';
const DEEDS = ['keydown', 'pointerdown', 'wheel', 'touchstart'];

/** Whoever has pressed Home gets to the first message once it is there, unless they do something else meanwhile. */
function useHomeKey(): void {
  const store = useThreadViewportStore({ optional: true });
  useLayoutEffect(() => {
    const viewport = () => store?.getState().element.viewport;
    let isWaiting = false;
    const onDeed = (event: Event) => {
      const key = event instanceof KeyboardEvent ? event : undefined;
      // Writing moves no view.
      if (key && (isTextKey(key) || key.key === 'Shift')) return;
      const { target } = event;
      const isInView = target instanceof Element && !target.closest(FIELDS) && viewport()?.contains(target);
      isWaiting = key?.key === 'Home' && isInView === true;
    };
    const stop = new AbortController();
    for (const deed of DEEDS) {
      window.addEventListener(deed, onDeed, { capture: true, passive: true, signal: stop.signal });
    }
    return () => {
      stop.abort();
      if (isWaiting) requestAnimationFrame(() => viewport()?.scrollTo({ top: 0, behavior: 'instant' }));
    };
  }, [store]);
}

/** Above the first message, while those before it are missing. */
export function OlderHistoryStatus() {
  const status = useOlderHistoryStatus();
  const isEmpty = useAuiState(({ thread }) => thread.messages.length === 0);
  return status === 'complete' || isEmpty ? null : <OlderHistoryRow status={status} />;
}

function OlderHistoryRow({ status }: { status: 'loading' | 'failed' }) {
  useRoomAbove();
  useHomeKey();
  return (
    <StatusRow slot="older-history-status">
      {status === 'loading' ? (
        <Loading>Loading earlier messages…</Loading>
      ) : (
        <Failed>Couldn&apos;t load earlier messages.</Failed>
      )}
    </StatusRow>
  );
}

/** In place of the messages, while a chat that has some shows none, or only what has just been sent. */
export function HistoryStatus() {
  const isStored = useAuiState(({ threadListItem }) => threadListItem.remoteId !== undefined);
  const isEmpty = useAuiState(({ thread }) => thread.messages.length === 0);
  const loadState = useSessionState((state) => state.loadState.type);
  const isFirstRead = useSessionState((state) => state.loadState.type === 'loading' && !state.olderHistory);
  const server = useDomainState(serverObject, ({ status }) => status);
  if (!isStored || loadState === 'ready' || !(isEmpty || isFirstRead)) return null;
  const isAway = server === 'error' || server === 'stopped';
  return (
    // Most chats are there before anybody could read this.
    <div className="animate-late">
      <StatusRow slot="history-status">
        {isAway ? (
          'The messages show when Vorn runs again.'
        ) : loadState === 'error' ? (
          <Failed>Couldn&apos;t load the messages.</Failed>
        ) : (
          <Loading>Loading messages…</Loading>
        )}
      </StatusRow>
    </div>
  );
}
