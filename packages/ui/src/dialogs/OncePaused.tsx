import { type ReactNode, useEffect, useState } from 'react';
import { focusedPlace } from '../keyboard/focusedPlace';
import { whenPaused } from '../keyboard/typing';

/** Who goes on with their sentence does so sooner. */
const PAUSE_MS = 1000;

/** Holds back a question about a file that is saved: who presses Ctrl+S in the middle of a sentence goes on with it. */
export function OncePaused({ children }: { children: ReactNode }) {
  const [hasPaused, setPaused] = useState(false);
  useEffect(() => {
    const isInText = document.hasFocus() && focusedPlace()?.matches(':read-write');
    const ask = async () => {
      await whenPaused();
      // A notebook is a page of its own: who has left it may write beside it, and the question would take the keyboard.
      if (isInText && !document.hasFocus()) window.addEventListener('focus', ask, { once: true });
      else setPaused(true);
    };
    setTimeout(ask, isInText ? PAUSE_MS : 0);
  }, []);
  return hasPaused && children;
}
