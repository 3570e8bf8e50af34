import { useAui } from '@assistant-ui/react';
import { useDomainObject } from '@vorn/kernel/react';
import { draftsObject } from '@vorn/plugin-chat/contracts';
import { type ReactNode, useEffect, useRef } from 'react';
import { onceInDraft } from '../common/onceInDraft';
import { answerPlace, useUnfinishedTexts } from '../common/useUnfinishedTexts';
import { focusComposerInput } from '../composer/focusComposerInput';
import { useChatInteractions } from '../pending/ChatInteractionsProvider';
import { type ChatInteractions, subagentOrigin } from '../pending/collectChatInteractions';
import type { PermissionRequest, QuestionRequest } from '../runtime/state/requests';
import { useIsActiveChat } from './enterToAllow';
import { PermissionCard } from './PermissionCard';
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
  /** Shown while the agent asks nothing. */
  children?: ReactNode;
}

/** What the agent or one of its subagents asks. */
export function PendingRequestCard({ allowsByEnter, children }: PendingRequestCardProps) {
  const interactions = useChatInteractions();
  const pending = oldestPendingRequest(interactions);
  if (!pending) return children;
  const origin = subagentOrigin(interactions, pending.sessionId);
  const { id } = pending.request;
  return pending.kind === 'permission' ? (
    <PermissionCard key={id} request={pending.request} {...{ origin, allowsByEnter }} />
  ) : (
    <QuestionCard key={id} request={pending.request} origin={origin} />
  );
}

/** A question may go without an answer: the agent ended. What was written for it goes on in the composer. */
function useReturnedAnswers(): void {
  const aui = useAui();
  const texts = useUnfinishedTexts();
  const drafts = useDomainObject(draftsObject);
  const { questions } = useChatInteractions();
  const known = useRef(questions);
  useEffect(() => {
    const gone = known.current.filter(({ id }) => questions.every((question) => question.id !== id));
    known.current = questions;
    for (const { id } of gone) {
      const left = texts.read(answerPlace(id))?.leftTo;
      if (!left || !drafts) continue;
      const composer = aui.thread().composer();
      composer.setText([composer.getState().text, left.text].filter(Boolean).join('\n'));
      onceInDraft(drafts, left, () => texts.keep(answerPlace(id), ''));
    }
  }, [aui, texts, drafts, questions]);
}

/** The composer, or in its place what the agent asks. */
export function PendingRequestSlot({ children }: { children: ReactNode }) {
  const slot = useRef<HTMLDivElement>(null);
  const { permissions, questions } = useChatInteractions();
  const isAsked = permissions.length + questions.length > 0;
  const isActive = useRef(false);
  isActive.current = useIsActiveChat();
  useTypingOn(slot, isAsked);
  useReturnedAnswers();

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
        {isAsked && 'The agent waits for your answer.'}
      </span>
      <PendingRequestCard allowsByEnter>{children}</PendingRequestCard>
    </div>
  );
}
