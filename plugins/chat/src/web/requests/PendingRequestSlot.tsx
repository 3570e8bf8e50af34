import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { closedPaneKey, draftsObject, type DraftsState } from '@vorn/plugin-chat/contracts';
import { chatsObject, type ChatsState } from '@vorn/plugin-core/contracts';
import { isComposing } from '@vorn/ui/typing';
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useOptionalComposerPlace } from '../common/composerContext';
import { answerPlace } from '../common/useUnfinishedTexts';
import { focusComposerInput } from '../composer/focusComposerInput';
import { useChatInteractions } from '../pending/ChatInteractionsProvider';
import { type ChatInteractions, subagentOrigin } from '../pending/collectChatInteractions';
import type { PermissionRequest, QuestionRequest } from '../runtime/state/requests';
import { useIsActiveChat } from './enterToAllow';
import { PermissionCard, requestDescription } from './PermissionCard';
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
  /** What the agent asks is not to be seen yet. */
  isHeld?: boolean;
  /** Shown while the agent asks nothing. */
  children?: ReactNode;
}

/** What the agent or one of its subagents asks. */
export function PendingRequestCard({ allowsByEnter, isHeld, children }: PendingRequestCardProps) {
  const interactions = useChatInteractions();
  const pending = oldestPendingRequest(interactions);
  if (!pending || isHeld) return children;
  const origin = subagentOrigin(interactions, pending.sessionId);
  const { id } = pending.request;
  return pending.kind === 'permission' ? (
    <PermissionCard key={id} request={pending.request} {...{ origin, allowsByEnter }} />
  ) : (
    <QuestionCard key={id} request={pending.request} origin={origin} />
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

/** Whether a request still has to wait, as it would cut off what somebody composes in the composer with an input method. */
function useHeldForWords(slot: RefObject<HTMLElement | null>, isPending: boolean): boolean {
  const [isShown, setShown] = useState(isPending);
  useLayoutEffect(() => {
    if (!isPending) return undefined;
    const show = () => {
      const wouldCutOff = isComposing() && slot.current?.contains(document.activeElement);
      if (wouldCutOff) timer = setTimeout(show, 100);
      else setShown(true);
    };
    let timer: ReturnType<typeof setTimeout> | undefined;
    show();
    return () => {
      clearTimeout(timer);
      setShown(false);
    };
  }, [slot, isPending]);
  return isPending && !isShown;
}

/** The composer, or in its place what the agent asks. */
export function PendingRequestSlot({ children }: { children: ReactNode }) {
  const slot = useRef<HTMLDivElement>(null);
  const interactions = useChatInteractions();
  const oldest = oldestPendingRequest(interactions);
  const isHeld = useHeldForWords(slot, oldest !== undefined);
  const pending = isHeld ? undefined : oldest;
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
              ` ${requestDescription(pending.request, subagentOrigin(interactions, pending.sessionId))}`}
          </span>
        )}
      </span>
      <PendingRequestCard allowsByEnter isHeld={isHeld}>
        {children}
      </PendingRequestCard>
      <UnansweredWords />
    </div>
  );
}
