import { useAui } from '@assistant-ui/react';
import { pressedKey } from '@vorn/kernel/keys';
import { hearsKeys } from '@vorn/ui';
import { isWritingOn } from '@vorn/ui/typing';
import { type RefObject, useEffect, useRef } from 'react';
import { isSubmitKey, sendKeyMode, useSendChord } from '../composer/sendKey';
import { useIsActiveChat } from './enterToAllow';
import { isTextKey } from '../composer/textKey';
import { findFreeAnswer } from './findFreeAnswer';

/** Whether the keyboard is with the chat, but with nothing in it. */
const isKeyboardFree = () => document.activeElement?.matches('body, [role="tabpanel"], [data-beside-field]') === true;

/** Whether the key pastes, and the keyboard is where that does nothing. */
const pastesNowhere = (event: KeyboardEvent): boolean =>
  (event.ctrlKey || event.metaKey) && pressedKey(event) === 'KeyV' && !document.activeElement?.matches(':read-write');

/** Who begins to write on a button of the request, or on its answers, has left them. */
function leaveControls(request: HTMLElement | null): void {
  const { activeElement } = document;
  const takesNoWords = activeElement?.matches('button, fieldset, [type="radio"], [type="checkbox"]');
  if (takesNoWords && activeElement instanceof HTMLElement && request?.contains(activeElement)) activeElement.blur();
}

/**
 * Words that are typed while a request stands in the composer's place still go into the composer. Enter sends them,
 * unless the person has paused: by then it is for the request, and so are words that a question takes.
 */
export function useTypingOn(slot: RefObject<HTMLElement | null>, isAsked: boolean): void {
  const aui = useAui();
  const latest = useRef({ mode: sendKeyMode(undefined), isActive: false });
  latest.current = { mode: sendKeyMode(useSendChord()), isActive: useIsActiveChat() };
  useEffect(() => {
    if (!isAsked) return undefined;
    const onKeyDown = (event: KeyboardEvent) => {
      const { mode, isActive } = latest.current;
      const card = slot.current?.firstElementChild;
      if (!isActive || event.isComposing || event.defaultPrevented) return;
      const { key } = event;
      const isLetter = isTextKey(event) && key !== ' ' && key !== 'Backspace';
      const answer = findFreeAnswer(slot.current);
      if (isLetter && !answer) leaveControls(slot.current);
      // What is pasted goes where the keyboard is when the key has been heard.
      if (pastesNowhere(event) && answer && hearsKeys(answer)) return answer.focus({ preventScroll: true });
      if (!isKeyboardFree()) return;
      if (!card || !hearsKeys(card)) return;
      // The letter goes where the keyboard is when the key has been heard.
      if (isLetter && answer && !isWritingOn(event)) return answer.focus({ preventScroll: true });
      const composer = aui.thread().composer();
      const { text, canSend } = composer.getState();
      if (key === 'Enter' && isWritingOn()) {
        if (!isSubmitKey(event, mode)) composer.setText(`${text}\n`);
        else if (canSend) composer.send();
      } else if (!isTextKey(event)) return;
      else if (key === 'Backspace') {
        if (!isWritingOn(event)) return;
        composer.setText(text.replace(/.$/su, ''));
      } else {
        // A blank alone scrolls.
        if (key === ' ' && text === '') return;
        composer.setText(text + key);
      }
      event.preventDefault();
    };
    document.addEventListener('keydown', onKeyDown, true);
    // The composer that is back has the keyboard only in the next frame.
    return () => void requestAnimationFrame(() => document.removeEventListener('keydown', onKeyDown, true));
  }, [aui, slot, isAsked]);
}
