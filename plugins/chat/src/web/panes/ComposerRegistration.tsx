import { type Attachment, useAui, useAuiEvent, useAuiState } from '@assistant-ui/react';
import { useDomainState } from '@vorn/kernel/react';
import { chatsObject } from '@vorn/plugin-core/contracts';
import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import { type RefObject, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { ComposerPlace } from '../common/composerContext';
import { type ComposerService, joinLines } from '../composer/service/ComposerService';
import type { DraftFile } from '../composer/service/DraftFiles';
import { withAttachmentId } from '../runtime/attachments/attachmentAdapter';
import { isSubmitKey, sendKeyMode, useSendChord } from '../composer/sendKey';
import { findComposerInput, focusComposerInput } from '../composer/focusComposerInput';
import { usePendingQuestions } from '../runtime/thread/sessionExtras';

export interface ComposerRegistrationProps extends Pick<PaneProps, 'keyboardRef'> {
  composers: ComposerService;
  paneId: string;
  chatId: string | null;
  place: ComposerPlace;
  /** The view around, in which the composer is. */
  root: RefObject<HTMLElement | null>;
}

const isWithin = ({ current }: RefObject<HTMLElement | null>, element: Element | null): boolean =>
  current?.contains(element) ?? false;

/** While a file is being read its bytes are known. */
const isKeepable = ({ status, file }: Attachment): boolean =>
  status.type === 'complete' || (status.type === 'running' && file !== undefined);

/** Whether a key press sends a prompt, as the person has it now. */
function useIsSubmit(): (event: KeyboardEvent) => boolean {
  const mode = useRef(sendKeyMode(undefined));
  mode.current = sendKeyMode(useSendChord());
  return useCallback((event) => isSubmitKey(event, mode.current), []);
}

/** Whether the agent asks something that will stand in the composer's place as soon as the chat has heard of it. */
function useIsQuestionToCome(chatId: string | null): boolean {
  const isAsked = useDomainState(chatsObject, ({ chats }) => chats[chatId ?? '']?.activity.pendingQuestionIds.length);
  return usePendingQuestions().length === 0 && !!isAsked;
}

/** Lets the rest of the window reach the composer, and keeps what is written in it. */
function ReadyComposer(props: ComposerRegistrationProps) {
  const { composers, paneId, chatId, place, root, keyboardRef } = props;
  const { workSessionId } = place;
  const isQuestionToCome = useRef(false);
  isQuestionToCome.current = useIsQuestionToCome(chatId);
  const isSubmit = useIsSubmit();
  const aui = useAui();
  const text = useAuiState(({ thread }) => thread.composer.text);
  /** Files that the composer has got and does not tell of yet. The kit fails when it gets one twice. */
  const arriving = useRef(new Map<string, DraftFile>());
  useEffect(
    () =>
      composers.register({
        workSessionId,
        paneId,
        chatId: aui.threadListItem().getState().remoteId ?? null,
        focus: () => focusComposerInput(root.current),
        getText: () => aui.thread().composer().getState().text,
        setText: (value) => aui.thread().composer().setText(value),
        addFiles(files) {
          const composer = aui.thread().composer();
          const held = new Set(composer.getState().attachments.map(({ id }) => id));
          for (const known of files) {
            const { id, file, content = [] } = known;
            if (held.has(id) || arriving.current.has(id)) continue;
            arriving.current.set(id, known);
            composer
              .addAttachment(file ? withAttachmentId(file, id) : { ...known, content: [...content] })
              .catch(() => void arriving.current.delete(id));
          }
        },
        send: (prompt) => aui.thread().append(prompt),
      }),
    [aui, composers, paneId, workSessionId, root],
  );
  // As long as the thread cannot keep words, its input looks writable for a moment and then is not.
  const takesWords = useAuiState(({ thread }) => thread.extras !== undefined && !thread.isDisabled);
  const [isOffered, setOffered] = useState(false);
  useEffect(() => {
    if (!takesWords) return;
    // The input itself follows some frames later, unless a request stands in its place.
    let framesLeft = 60;
    let frame = 0;
    const offer = () => {
      if ((findComposerInput(root.current) && !isQuestionToCome.current) || framesLeft-- === 0) {
        keyboardRef({ focus: () => focusComposerInput(root.current) });
        setOffered(true);
      } else frame = requestAnimationFrame(offer);
    };
    offer();
    return () => {
      cancelAnimationFrame(frame);
      keyboardRef(null);
    };
  }, [takesWords, root, keyboardRef]);
  // A prompt that waits for its files to be read is nowhere else.
  const submission = useAuiState(({ thread }) => thread.composer.submission);
  const words = submission ? joinLines(submission.text, text) : text;
  useEffect(() => composers.reportDraft(workSessionId, paneId, words), [composers, workSessionId, paneId, words]);
  const attachments = useAuiState(({ thread }) => thread.composer.attachments);
  const files = useMemo(() => [...(submission?.attachments ?? []), ...attachments], [submission, attachments]);
  useEffect(() => {
    for (const { id } of files) arriving.current.delete(id);
    composers.reportFiles(workSessionId, paneId, [...files.filter(isKeepable), ...arriving.current.values()]);
  }, [composers, workSessionId, paneId, files]);
  useAuiEvent('composer.send', () => {
    composers.keepRest(workSessionId, paneId, aui.thread().composer().getState().text);
    if (workSessionId !== null) return;
    // The page takes no more keys. What is typed from now on is for the new session.
    const isMeant = (focused: Element | null) =>
      // The new pane itself has the keyboard for a moment, before its composer is there.
      focused === document.body || focused?.role === 'tabpanel' || isWithin(root, focused);
    composers.expectComposer({ workSessionId, paneId }, { isMeant, isSubmit });
  });
  // What was written before the window could take it has to find a place.
  return workSessionId === null && !isOffered ? <span data-awaited hidden /> : null;
}

/** Makes the composer known once it takes words: until the runtime shows the chat it has a thread that takes none. */
export function ComposerRegistration(props: ComposerRegistrationProps) {
  const { chatId, composers, paneId, place, root } = props;
  const { workSessionId } = place;
  const threadId = useAuiState(({ threadListItem }) => threadListItem.remoteId);
  const isReady = chatId === null || threadId === chatId;
  const isSubmit = useIsSubmit();
  const isAwaited = useRef(false);
  isAwaited.current = !isReady;
  useEffect(() => {
    if (isReady) return undefined;
    const address = { workSessionId, paneId };
    composers.expectComposer(address, { isMeant: (focused) => isWithin(root, focused), isSubmit });
    return () => {
      // A composer that has come takes the words itself.
      if (isAwaited.current) composers.leaveComposer(address);
    };
  }, [isReady, composers, workSessionId, paneId, root, isSubmit]);
  return isReady ? <ReadyComposer {...props} /> : null;
}
