import { messageOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { closedPaneKey } from '@vorn/plugin-chat/contracts';
import { chatsObject } from '@vorn/plugin-core/contracts';
import {
  Button,
  mergeClasses,
  skipSecondClick,
  Spinner,
  StyledQuestionnaire,
  StyledQuestionnaireChoice,
  StyledQuestionnaireChoiceDescription,
  StyledQuestionnaireChoices,
  StyledQuestionnaireError,
  StyledQuestionnaireInput,
  StyledQuestionnaireItem,
  StyledQuestionnaireNext,
  StyledQuestionnairePrevious,
  StyledQuestionnaireProgress,
  StyledQuestionnaireSubmit,
  StyledQuestionnaireTitle,
  Textarea,
} from '@vorn/ui';
import { isWritingOn } from '@vorn/ui/typing';
import { TriangleAlert } from 'lucide-react';
import { type FormEvent, type KeyboardEvent, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { useOptionalComposerPlace } from '../common/composerContext';
import { answerPlace, useUnfinishedTexts } from '../common/useUnfinishedTexts';
import { findComposerInput } from '../composer/focusComposerInput';
import { isTextKey } from '../composer/textKey';
import type { QuestionRequest } from '../runtime/state/requests';
import { collectAnswers, ownWords, questionFieldName, questionnaireItems } from './answers';
import { useIsActiveChat } from './enterToAllow';
import type { RequestOrigin } from './PermissionCard';
import { RequestError, UNAVAILABLE } from './RequestError';
import { RequestButtons, RequestFrame, RequestText, scrollsWithText } from './RequestFrame';
import { findFreeAnswer } from './findFreeAnswer';
import { useOptionWarnings } from './usePermissionRenderers';

type Action = 'reply' | 'reject';

/** Sends the answers, or that there will be none; the card goes when the agent has taken that in. */
function useQuestionReply(request: QuestionRequest, unfinished: UnfinishedAnswer) {
  const { id: questionId, sessionID: chatId, questions } = request;
  const chats = useDomainObject(chatsObject);
  const [action, setAction] = useState<Action>();
  const [error, setError] = useState<string>();
  async function run(next: Action, call: () => Promise<void> | undefined, fallback: string): Promise<void> {
    if (!chats) return setError(UNAVAILABLE);
    // The composer comes to its place, with what sends and what allows everything.
    skipSecondClick(window);
    setAction(next);
    setError(undefined);
    const answers = unfinished.read();
    // What is left when the question goes is an answer that nobody has given: the composer takes it over.
    const words = questions.map(({ options }, index) => [ownWords(options, answers[index])].filter(Boolean));
    unfinished.keep(next === 'reject' ? words : []);
    try {
      await call();
    } catch (failure) {
      unfinished.keep(answers);
      setError(messageOf(failure, fallback));
      setAction(undefined);
    }
  }
  return {
    action,
    error,
    answer: (answers: string[][]) =>
      run('reply', () => chats?.methods.replyQuestion({ chatId, questionId, answers }), 'Could not submit answers.'),
    dismiss: () =>
      run('reject', () => chats?.methods.rejectQuestion({ chatId, questionId }), 'Could not reject the request.'),
  };
}

/** What was chosen and typed so far for each question. */
function useUnfinishedAnswer({ id, questions }: QuestionRequest) {
  const { workSessionId, chatId = null } = useOptionalComposerPlace() ?? {};
  const texts = useUnfinishedTexts();
  const place = answerPlace(id);
  return {
    read: () => JSON.parse(texts.read(place)?.text || '[]') as string[][],
    keep(answers: string[][]) {
      if (answers.every(({ length }) => length === 0)) return texts.keep(place, '');
      const text = questions
        .map(({ options }, index) => ownWords(options, answers[index]))
        .filter(Boolean)
        .join('\n');
      const leftTo = workSessionId && text !== '' && { workSessionId, paneId: closedPaneKey(chatId), text };
      texts.keep(place, JSON.stringify(answers), leftTo ? { leftTo } : {});
    },
  };
}

type UnfinishedAnswer = ReturnType<typeof useUnfinishedAnswer>;

/**
 * Who was typing in the composer that the card replaces goes on with the keyboard in its first question, and in the words
 * that they had begun to answer there.
 */
function useKeyboardTakeover(card: RefObject<HTMLElement | null>, isOn: boolean): void {
  const isActive = useRef(false);
  isActive.current = useIsActiveChat();
  useLayoutEffect(() => {
    if (!isOn) return undefined;
    let waitsAt: Element = document.body;
    if (isActive.current && isWritingOn() && document.activeElement === waitsAt) {
      // A keyboard that is nowhere the pane would bring to the question, and half a sentence with it.
      const thread = card.current?.closest('[data-slot="aui_thread-root"]');
      thread?.querySelector<HTMLElement>('[data-beside-field]')?.focus({ preventScroll: true });
      waitsAt = document.activeElement;
    }
    const takeOver = () => {
      // The words that are still being typed are no answer. A dialog keeps the keyboard until it has closed, and one that
      // has just opened is about to get it.
      const isInDialog =
        document.activeElement?.closest('[role$="dialog"]') || card.current?.closest('[data-modal-behind]');
      if (isWritingOn() || isInDialog) return void (timer = setTimeout(takeOver, 100));
      if (!isActive.current || document.activeElement !== waitsAt) return;
      findComposerInput(card.current)?.focus({ preventScroll: true });
    };
    let timer: ReturnType<typeof setTimeout> | undefined;
    takeOver();
    return () => clearTimeout(timer);
  }, [card, isOn]);
}

/** Who begins to type answers in their own words, wherever in the question, or in a view without a composer, the keyboard is. */
export function focusFreeAnswer({ target, currentTarget, nativeEvent, key, defaultPrevented }: KeyboardEvent): void {
  if (defaultPrevented || !isTextKey(nativeEvent) || key === ' ') return;
  const field = findFreeAnswer(currentTarget);
  // The letter goes where the keyboard is when the key has been heard.
  if (field !== target) field?.focus();
}

/** Words that were written before stand before the caret. */
function goToEnd(field: HTMLInputElement | null): void {
  if (field?.selectionEnd === 0) field.setSelectionRange(field.value.length, field.value.length);
}

const originText = ({ title }: { title?: string }) =>
  title ? `Question from subagent: ${title}` : 'Question from a subagent';

interface QuestionCardProps {
  request: QuestionRequest;
  origin: RequestOrigin;
  /** Somebody composes a word in the composer above: the keyboard stays there until it has ended. */
  isBesideWord?: boolean | undefined;
}

export function QuestionCard({ request, origin, isBesideWord = false }: QuestionCardProps) {
  const { questions } = request;
  const card = useRef<HTMLDivElement>(null);
  const text = useRef<HTMLDivElement>(null);
  useKeyboardTakeover(card, !isBesideWord);
  const warningsOf = useOptionWarnings();
  const unfinished = useUnfinishedAnswer(request);
  const { action, error, answer, dismiss } = useQuestionReply(request, unfinished);
  const isBusy = action !== undefined;
  const [draft] = useState(unfinished.read);
  const saving = useRef<ReturnType<typeof setTimeout>>(undefined);
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (isBusy) return;
    clearTimeout(saving.current);
    const answers = collectAnswers(questions, new FormData(event.currentTarget));
    unfinished.keep(answers);
    if (answers.every((values) => values.length > 0)) {
      void answer(answers.map((values) => values.map((value) => value.trim())));
    }
  };
  return (
    <RequestFrame ref={card} data-qa-id="vorn-question-questionnaire" className="gap-4" onKeyDown={focusFreeAnswer}>
      <StyledQuestionnaire
        aria-label="Agent questions"
        className="contents"
        items={questionnaireItems(questions)}
        // The next question begins with its first line, however far down the answer to this one stood.
        onItemChange={() => text.current?.scrollTo({ top: 0 })}
        onInput={({ currentTarget: form }) => {
          clearTimeout(saving.current);
          // A field belongs to the form once the questionnaire has heard that it holds an answer.
          saving.current = setTimeout(() => unfinished.keep(collectAnswers(questions, new FormData(form))));
        }}
        onSubmit={submit}
      >
        <RequestText ref={text} className="gap-4">
          <div className="flex flex-wrap justify-between gap-x-4 text-[calc(var(--text-sm)-1px)] text-muted-foreground">
            {origin && <p className="min-w-0 truncate">{originText(origin)}</p>}
            <StyledQuestionnaireProgress
              className={mergeClasses('@max-[16rem]:min-w-0', origin && 'grow text-right')}
            />
          </div>
          {questions.map(({ question, options, multiple = false, custom = true }, index) => (
            <StyledQuestionnaireItem
              key={questionFieldName(index)}
              name={questionFieldName(index)}
              required
              multiple={multiple}
            >
              <StyledQuestionnaireTitle>{question}</StyledQuestionnaireTitle>
              {(options.length > 0 || custom) && (
                // The question and the buttons stay in view, however much there is to choose from.
                <StyledQuestionnaireChoices
                  className={mergeClasses(
                    '-m-1 max-h-[max(7rem,calc(var(--thread-height,100dvh)-18rem-var(--shelves,0rem)))] auto-rows-max grid-cols-1 overflow-y-auto p-1',
                    scrollsWithText,
                  )}
                >
                  {options.map((option) => (
                    <StyledQuestionnaireChoice
                      key={option.label}
                      value={option.label}
                      className="@max-[16rem]:gap-2 @max-[16rem]:px-2"
                      defaultChecked={draft[index]?.includes(option.label) ?? false}
                    >
                      <span className="font-medium">{option.label}</span>
                      {option.description && (
                        <StyledQuestionnaireChoiceDescription>
                          {option.description}
                        </StyledQuestionnaireChoiceDescription>
                      )}
                      {warningsOf(option).map((warning) => (
                        <span key={warning} className="flex items-center gap-1.5 text-destructive">
                          <TriangleAlert />
                          {warning}
                        </span>
                      ))}
                    </StyledQuestionnaireChoice>
                  ))}
                  {custom && (
                    <StyledQuestionnaireInput
                      ref={goToEnd}
                      render={<Textarea rows={1} className="resize-none" />}
                      aria-label="Other answer"
                      placeholder="Type another answer…"
                      defaultValue={ownWords(options, draft[index])}
                      readOnly={isBusy}
                    />
                  )}
                </StyledQuestionnaireChoices>
              )}
              <StyledQuestionnaireError />
            </StyledQuestionnaireItem>
          ))}
        </RequestText>
        <div className="grid flex-none grid-cols-1 gap-2">
          <RequestButtons>
            <Button variant="ghost" className="-ml-3.25" disabled={isBusy} onClick={() => void dismiss()}>
              {action === 'reject' && <Spinner />}
              Dismiss
            </Button>
            <StyledQuestionnairePrevious disabled={isBusy} />
            <StyledQuestionnaireNext className="ml-auto" disabled={isBusy} />
            <StyledQuestionnaireSubmit className="ml-auto" disabled={isBusy}>
              {action === 'reply' && <Spinner />}
              Submit
            </StyledQuestionnaireSubmit>
          </RequestButtons>
          <RequestError>{error}</RequestError>
        </div>
      </StyledQuestionnaire>
    </RequestFrame>
  );
}
