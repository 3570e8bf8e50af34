import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { closedPaneKey, draftsObject, type DraftsState } from '@vorn/plugin-chat/contracts';
import { chatsObject, type ChatsState } from '@vorn/plugin-core/contracts';
import { isComposing, sinceLetter } from '@vorn/ui/typing';
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useOptionalComposerPlace } from '../common/composerContext';
import { answerPlace } from '../common/useUnfinishedTexts';
import { focusComposerInput } from '../composer/focusComposerInput';
import { useChatInteractions } from '../pending/ChatInteractionsProvider';
import { type ChatInteractions, subagentOrigin } from '../pending/collectChatInteractions';
import type { PermissionRequest, QuestionRequest } from '../runtime/state/requests';
import { useIsActiveChat } from './enterToAllow';
import { PermissionCard, requestDescription, spokenAction } from './PermissionCard';
import { QuestionCard } from './QuestionCard';
import { useTypingOn } from './useTypingOn';

type PendingRequest =
  | { kind: 'permission'; askedAt: number; sessionId: string; request: PermissionRequest }
  | { kind: 'question'; askedAt: number; sessionId: string; request: QuestionRequest };

/** What the agent has waited for the longest; of two that came at once the permission. */
export function oldestPendingRequest({
  permissions,
  questions,
}: Pick<ChatInteractions, 'permissions' | 'questions'>): PendingRequest | undefined {
  const pending: PendingRequest[] = [
    ...permissions.map((request) => ({ kind: 'permission' as const, ...request, request })),
    ...questions.map((request) => ({ kind: 'question' as const, ...request, sessionId: request.sessionID, request })),
  ];
  return pending.sort((one, other) => one.askedAt - other.askedAt)[0];
}

interface PendingRequestCardProps {
  /** Enter outside every control allows a permission once. */
  allowsByEnter: boolean;
  /** Somebody composes a word in the composer above: the keyboard stays there. */
  isBesideWord?: boolean | undefined;
}

/** What the agent or one of its subagents asks. */
export function PendingRequestCard({ allowsByEnter, isBesideWord }: PendingRequestCardProps) {
  const interactions = useChatInteractions();
  const pending = oldestPendingRequest(interactions);
  if (!pending) return null;
  const origin = subagentOrigin(interactions, pending.sessionId);
  const { id } = pending.request;
  return pending.kind === 'permission' ? (
    <PermissionCard key={id} request={pending.request} {...{ origin, allowsByEnter }} />
  ) : (
    <QuestionCard key={id} request={pending.request} {...{ origin, isBesideWord }} />
  );
}

/** The questions of all agents; undefined while nobody knows them. */
const askedQuestions = ({ ready, chats }: ChatsState) =>
  ready
    ? Object.values(chats)
        .flatMap(({ activity }) => activity.pendingQuestionIds)
        .join(' ')
    : undefined;
const unfinishedTexts = ({ unfinished }: DraftsState) => unfinished;

/**
 * A question may go without an answer, also while its chat is not shown: the agent ended. What was written for it goes on in
 * the composer.
 */
function UnansweredWords() {
  const drafts = useDomainObject(draftsObject);
  const unfinished = useDomainState(draftsObject, unfinishedTexts);
  const asked = useDomainState(chatsObject, askedQuestions);
  const { questions } = useChatInteractions();
  const { workSessionId, chatId = null } = useOptionalComposerPlace() ?? {};
  useEffect(() => {
    if (!drafts || asked === undefined) return;
    const open = new Set([...asked.split(' '), ...questions.map(({ id }) => id)].map(answerPlace));
    for (const [place, { leftTo }] of Object.entries(unfinished ?? {})) {
      const isOwn = leftTo?.workSessionId === workSessionId && leftTo?.paneId === closedPaneKey(chatId);
      if (isOwn && !open.has(place)) drafts.methods.leaveAnswer({ place }).catch(() => {});
    }
  }, [drafts, unfinished, asked, questions, workSessionId, chatId]);
  return null;
}

/** Who has not pressed a key for so long is not in the middle of the word, even where the input method still has it open. */
const OPEN_WORD_MS = 3000;

type RequestPlace = 'nowhere' | 'below the composer' | 'in its place';

/** Whether words are selected in the message input, or stand behind its caret: what is typed on has no place at their end. */
function isAmidWords(): boolean {
  const { activeElement } = document;
  const selection = getSelection();
  if (!selection?.rangeCount || !activeElement?.matches('[contenteditable]')) return false;
  const rest = selection.getRangeAt(0).cloneRange();
  rest.setEnd(activeElement, activeElement.childNodes.length);
  return rest.toString() !== '';
}

/**
 * In the composer's place a request would cut off what somebody composes there with an input method, or writes in the middle
 * of a draft. So it waits until they pause. It stands below the composer when they do so before the word has ended: a Korean
 * one is open until the next begins.
 */
function useRequestPlace(slot: RefObject<HTMLElement | null>, isPending: boolean): RequestPlace {
  const [place, setPlace] = useState<RequestPlace>(isPending ? 'in its place' : 'nowhere');
  if (!isPending && place !== 'nowhere') setPlace('nowhere');
  useLayoutEffect(() => {
    if (!isPending) return undefined;
    const choosePlace = () => {
      const hasPaused = sinceLetter() > OPEN_WORD_MS;
      const wouldCutOff =
        slot.current?.contains(document.activeElement) && (isComposing() || (!hasPaused && isAmidWords()));
      if (!wouldCutOff) return setPlace('in its place');
      if (hasPaused) setPlace('below the composer');
      timer = setTimeout(choosePlace, 100);
    };
    let timer: ReturnType<typeof setTimeout> | undefined;
    choosePlace();
    return () => clearTimeout(timer);
  }, [slot, isPending]);
  return place;
}

/** The composer, or in its place what the agent asks. */
export function PendingRequestSlot({ children }: { children: ReactNode }) {
  const slot = useRef<HTMLDivElement>(null);
  const interactions = useChatInteractions();
  const oldest = oldestPendingRequest(interactions);
  const place = useRequestPlace(slot, oldest !== undefined);
  const pending = place === 'nowhere' ? undefined : oldest;
  const isBesideWord = place === 'below the composer';
  const isAsked = pending !== undefined;
  const isActive = useRef(false);
  isActive.current = useIsActiveChat();
  useTypingOn(slot, isAsked);

  // Who answered goes on typing where they were.
  useEffect(() => {
    const place = slot.current;
    if (!isAsked) return undefined;
    return () =>
      void requestAnimationFrame(() => {
        if (isActive.current && document.activeElement === document.body) focusComposerInput(place);
      });
  }, [isAsked]);
  return (
    <div ref={slot} className="contents">
      <span aria-live="assertive" className="sr-only">
        {/* Each request is read out, also when it takes the place of another. */}
        {pending && (
          <span key={pending.request.id}>
            The agent waits for your answer.
            {pending.kind === 'permission' &&
              ` ${requestDescription(pending.request, subagentOrigin(interactions, pending.sessionId))} ${spokenAction(pending.request)}`}
          </span>
        )}
      </span>
      {place !== 'in its place' && children}
      {isBesideWord && <div className="h-2" />}
      {pending && <PendingRequestCard allowsByEnter={!isBesideWord} isBesideWord={isBesideWord} />}
      <UnansweredWords />
    </div>
  );
}
