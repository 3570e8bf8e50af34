import { kernelAppObject } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { isOnboardingFinished, onboardingObject, startPageAttribute } from '@vorn/plugin-shell/contracts';
import { forgetFirstFrame, rememberFirstFrame } from '@vorn/ui';
import { type RefObject, useEffect } from 'react';

const SETTLED_MS = 1000;
/** Whoever has chosen where to work begins to write a moment later. */
const CHOSEN_MS = 300;
const RENEWAL_MS = 30_000;

/** The page, its title and passing notices are not what the next start begins with. */
const isPassing = (part: Element) => part.matches('main, header, [aria-live]');

/** The page that the next start begins with, unless it waits for something or holds words, which may be sent by then. */
function findStartPage(frame: Element): Element | undefined {
  const page = frame.querySelector(`main [${startPageAttribute}]`);
  const hasWords = Array.from(page?.querySelectorAll('[contenteditable]') ?? []).some((field) => field.textContent);
  return !page || hasWords || page.querySelector('[data-awaited], [inert]') ? undefined : page;
}

/** At the next start the window shows its frame and its first page before the interface has loaded. */
export function useFirstFrame(frame: RefObject<Element | null>): void {
  // While the program ends, its plugins take their parts out of the frame.
  const isWhole = useDomainState(kernelAppObject, ({ phase }) => phase === 'ready');
  const isInUse = useDomainState(onboardingObject, isOnboardingFinished);
  useEffect(() => {
    if (isInUse === false) forgetFirstFrame();
    if (!isInUse || !isWhole) return;
    const remember = () => frame.current && rememberFirstFrame(frame.current, isPassing, findStartPage(frame.current));
    const first = setTimeout(remember, SETTLED_MS);
    const renewal = setInterval(remember, RENEWAL_MS);
    addEventListener('blur', remember);
    let chosen: ReturnType<typeof setTimeout> | undefined;
    const onClick = () => {
      clearTimeout(chosen);
      chosen = setTimeout(() => frame.current && findStartPage(frame.current) && remember(), CHOSEN_MS);
    };
    addEventListener('click', onClick);
    return () => {
      clearTimeout(first);
      clearInterval(renewal);
      removeEventListener('blur', remember);
      clearTimeout(chosen);
      removeEventListener('click', onClick);
    };
  }, [frame, isInUse, isWhole]);
}
