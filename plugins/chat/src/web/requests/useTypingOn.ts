import { useAui } from '@assistant-ui/react';
import { useEffect, useRef } from 'react';
import { isSubmitKey, sendKeyMode, useSendChord } from '../composer/sendKey';
import { useIsActiveChat } from './enterToAllow';
import { isTextKey } from '../composer/textKey';
import { isTyping } from './typing';

/** Words that are typed on after a request has taken the composer's place still go into the composer, and are sent. */
export function useTypingOn(isAsked: boolean): void {
  const aui = useAui();
  const latest = useRef({ mode: sendKeyMode(undefined), isActive: false });
  latest.current = { mode: sendKeyMode(useSendChord()), isActive: useIsActiveChat() };
  useEffect(() => {
    if (!isAsked || !isTyping()) return undefined;
    const stop = () => document.removeEventListener('keydown', onKeyDown, true);
    const onKeyDown = (event: KeyboardEvent) => {
      const { mode, isActive } = latest.current;
      if (!isTyping()) return stop();
      if (!isActive || event.isComposing || document.activeElement !== document.body) return;
      const composer = aui.thread().composer();
      const { text, canSend } = composer.getState();
      if (event.key === 'Enter') {
        if (!isSubmitKey(event, mode)) composer.setText(`${text}\n`);
        else if (canSend) composer.send();
      } else if (!isTextKey(event)) return;
      else if (event.key === 'Backspace') composer.setText(text.replace(/.$/su, ''));
      else composer.setText(text + event.key);
      event.preventDefault();
    };
    document.addEventListener('keydown', onKeyDown, true);
    return stop;
  }, [aui, isAsked]);
}
