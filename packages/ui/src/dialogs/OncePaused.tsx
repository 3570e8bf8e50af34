import { type ReactNode, useEffect, useState } from 'react';
import { focusedPlace } from '../keyboard/focusedPlace';
import { whenPaused } from '../keyboard/typing';
import { topModalLayer } from './modalLayers';

/** Who goes on with their sentence does so sooner. */
const PAUSE_MS = 1000;

interface OncePausedProps {
  /** Another question was answered with that save, so this one comes over it at once. */
  isAnswer?: boolean;
  children: ReactNode;
}

/** Holds back a question about a file that is saved: who presses Ctrl+S in the middle of a sentence goes on with it. */
export function OncePaused({ isAnswer = false, children }: OncePausedProps) {
  const [hasPaused, setPaused] = useState(false);
  useEffect(() => {
    const isInText = document.hasFocus() && focusedPlace()?.matches(':read-write');
    const ask = async () => {
      await whenPaused();
      // Over another question, it would take the click that was meant for that one's answer.
      if (topModalLayer()) setTimeout(ask, PAUSE_MS);
      // A notebook is a page of its own: who has left it may write beside it, and the question would take the keyboard.
      else if (isInText && !document.hasFocus()) window.addEventListener('focus', ask, { once: true });
      else setPaused(true);
    };
    setTimeout(ask, isInText ? PAUSE_MS : 0);
  }, []);
  return (hasPaused || isAnswer) && children;
}
