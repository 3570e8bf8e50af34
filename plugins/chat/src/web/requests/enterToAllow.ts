import { useAui } from '@assistant-ui/react';
import { useDomainState, useKernel } from '@vorn/kernel/react';
import { paneChatId } from '@vorn/plugin-chat/contracts';
import { panesObject } from '@vorn/plugin-work-sessions/contracts';
import { hearsKeys } from '@vorn/ui';
import { followsLetters, isWritingOn } from '@vorn/ui/typing';
import { type RefObject, useEffect, useMemo, useRef } from 'react';
import { useOptionalComposerPlace } from '../common/composerContext';

/** A key press that was already on its way when the request appeared was not meant for it. */
const MIN_SHOWN_MS = 1000;

const AGENT_PANE = '[data-vorn-agent-session]';
const CONTROLS = 'a, button, input, textarea, select, [contenteditable]:not([contenteditable="false"])';

/** Whether the chat around the view is the one that the person has before them. */
export function useIsActiveChat(): boolean {
  const { params } = useKernel().window;
  const { workSessionId, chatId } = useOptionalComposerPlace() ?? {};
  const isActive = useDomainState(panesObject, ({ byWorkSession }) => {
    const { panes = [], activePaneId } = byWorkSession[workSessionId ?? ''] ?? {};
    const active = panes.find(({ id }) => id === activePaneId);
    return active !== undefined && paneChatId(active) === chatId;
  });
  // A pane in a window of its own has no other beside it.
  return params.paneId !== undefined || isActive === true;
}

/** An Enter that was typed ahead of a pane is typed again once that can take it. The person had not seen the request. */
const isPlainEnter = (event: KeyboardEvent) =>
  event.isTrusted &&
  event.key === 'Enter' &&
  !(event.shiftKey || event.ctrlKey || event.metaKey || event.altKey) &&
  !(event.repeat || event.isComposing || event.defaultPrevented);

/** What waited in each chat when a request there was last answered. */
const waitedThen = new Map<string | null, readonly string[]>();

/** What waits in the chat's composer or queue, which the request covers. It is new until a request has been answered beside it. */
export function useWaitingWords() {
  const aui = useAui();
  const chatId = useOptionalComposerPlace()?.chatId ?? null;
  return useMemo(() => {
    const read = () => {
      const { text, attachments, queue } = aui.thread().composer().getState();
      return [text.trim(), ...[...attachments, ...queue].map(({ id }) => id)].filter(Boolean);
    };
    return {
      areNew: () => read().some((one) => !waitedThen.get(chatId)?.includes(one)),
      noteAnswer: () => void waitedThen.set(chatId, read()),
    };
  }, [aui, chatId]);
}

/**
 * Runs the action when Enter is pressed outside every control while the card stands in the pane with the keyboard, or
 * else in the active one. Right after letters, or while new words wait in the chat, Enter may be meant for those: it is
 * told whether that is so.
 */
export function useEnterToAllow(
  card: RefObject<HTMLElement | null>,
  isOn: boolean,
  onEnter: (isForWords: boolean) => void,
): void {
  const waitingWords = useWaitingWords();
  const latest = useRef({ onEnter, isActive: false });
  latest.current = { onEnter, isActive: useIsActiveChat() };
  useEffect(() => {
    if (!isOn) return undefined;
    const shownAt = performance.now();
    const onKeyDown = (event: KeyboardEvent) => {
      if (!isPlainEnter(event) || isWritingOn() || performance.now() - shownAt < MIN_SHOWN_MS) return;
      if (event.target instanceof Element && event.target.closest(CONTROLS)) return;
      if (!card.current || !hearsKeys(card.current)) return;
      const focusedPane = document.activeElement?.closest(AGENT_PANE);
      const isMeant = focusedPane ? focusedPane.contains(card.current) : latest.current.isActive;
      if (!isMeant) return;
      event.preventDefault();
      latest.current.onEnter(followsLetters() || waitingWords.areNew());
    };
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, [card, isOn, waitingWords]);
}
