import type { KeyboardPlace } from '@vorn/plugin-work-sessions/contracts';
import { type RefCallback, useCallback, useEffect } from 'react';
import { giveKeyboard } from './giveKeyboard';
import { coveredWriter, FIELDS, isKeyboardFree, isWriting } from './lastDeed';
import { inFront, places } from './places';
import { currentWish, isToCome, type Wish } from './wish';

/** The person has ended what they did elsewhere, and goes on in the pane in front. */
export function giveKeyboardBack(): void {
  if (inFront.paneId !== undefined) giveKeyboard(inFront.paneId);
}

/** Whether the person has opened another session since. On the way there, this one may still come to the front. */
function isPassed(paneId = '', wish: Wish | undefined): boolean {
  if (wish?.workSessionId === undefined) return false;
  const slot = document.querySelector(`[data-pane-slot="${CSS.escape(paneId)}"]`);
  const session = slot?.closest<HTMLElement>('[data-session-id]');
  return !!session && session.dataset['sessionId'] !== wish.workSessionId;
}

/** Whether words are selected in the pane, beside its fields. Whoever types then still writes in its place. */
function hasSelectedWords(paneId: string): boolean {
  const { anchorNode = null, isCollapsed = true } = getSelection() ?? {};
  const place = anchorNode instanceof Element ? anchorNode : anchorNode?.parentElement;
  if (isCollapsed || place?.closest(FIELDS)) return false;
  return place?.closest<HTMLElement>('[data-pane-slot]')?.dataset['paneSlot'] === paneId;
}

/** The keyboard goes to the pane in front, or to another one, unless the person uses it elsewhere. */
export function giveFreeKeyboard(paneId = inFront.paneId): void {
  const wish = currentWish();
  // The person goes on to a pane that is not known yet, and not to the one that still shows until then.
  if (wish?.isCovered || isToCome(wish) || isPassed(paneId, wish)) return;
  // Who has asked for a pane has left theirs.
  const covered = wish ? undefined : coveredWriter();
  if (covered !== undefined && covered !== paneId) keepForCovered(covered);
  else if (paneId !== undefined && isKeyboardFree() && !hasSelectedWords(paneId)) giveKeyboard(paneId);
}

/**
 * What the person writes on is not for the pane that came over theirs, or stands beside one that has gone: it waits until
 * they are back. Once they have paused, the pane in front has the keyboard.
 */
function keepForCovered(paneId: string): void {
  // Its page would hear what is typed, and lose some.
  if (document.activeElement instanceof HTMLIFrameElement) document.activeElement.blur();
  giveKeyboard(paneId);
  const wish = currentWish();
  if (wish) wish.isCovered = true;
}

/** The page is in front again. Whoever writes somewhere writes on, and a pane that is still awaited stays so. */
export function returnKeyboard(): void {
  if (!currentWish() && !isWriting()) giveFreeKeyboard();
}

/**
 * For the view that has the pane in front, as long as it shows it. One that is still there when the person comes back to it
 * names each `visit`: something else was in front meanwhile.
 */
export function useKeyboardInFront(paneId: string | undefined, visit = 0): void {
  useEffect(() => {
    if (isPassed(paneId, currentWish())) return undefined;
    inFront.paneId = paneId;
    giveFreeKeyboard();
    return () => {
      if (inFront.paneId === paneId) inFront.paneId = undefined;
    };
  }, [paneId, visit]);
}

/** How a pane hands over its place. */
export function useKeyboardRef(paneId: string): RefCallback<KeyboardPlace> {
  return useCallback(
    (place) => {
      if (!place) return void places.delete(paneId);
      places.set(paneId, place);
      // Who waits for it finds it in the next frame. By then an editor knows where its caret was.
      if (currentWish()?.paneId !== paneId && paneId === inFront.paneId) giveFreeKeyboard();
    },
    [paneId],
  );
}
