import { startPageAttribute } from '@vorn/plugin-shell/contracts';
import { giveKeyboard } from './giveKeyboard';
import { isKeyboardFree } from './lastDeed';
import { NEW_SESSION } from './places';
import { currentWish, isToCome, leaveWish } from './wish';

/** Answers whether the keyboard was in a session, or on the New Session page. What is left hears no more of it. */
function leaveSession(): boolean {
  const wish = currentWish();
  if (wish) wish.isLeft = true;
  const focused = document.activeElement;
  const isInSession =
    focused instanceof HTMLElement && focused.closest(`[data-pane-slot], [${startPageAttribute}]`) !== null;
  if (isInSession) focused.blur();
  return isInSession;
}

/** What was typed for a pane that is still being made is for no other session. */
function leavePaneToCome(workSessionId: string): void {
  const wish = currentWish();
  if (isToCome(wish) && wish.workSessionId !== workSessionId) leaveWish(wish);
}

/**
 * The person has opened a session, which shows in a moment. What they type from now on is for its pane, and not for the
 * session that is still there. Whoever writes outside the sessions, or walks through their list by key, goes on there.
 */
export function takeKeyboardAlong(workSessionId: string, pane: Parameters<typeof giveKeyboard>[0]): void {
  if (!leaveSession() && document.activeElement !== document.body && !isKeyboardFree()) return;
  leavePaneToCome(workSessionId);
  giveKeyboard(pane);
  const wish = currentWish();
  if (wish) Object.assign(wish, { workSessionId, sparesSelection: true });
}

/** The New Session page shows in a moment, and what is typed from now on is for it. */
export function takeKeyboardToNewSession(): void {
  leaveSession();
  leavePaneToCome(NEW_SESSION);
  giveKeyboard(NEW_SESSION);
  const wish = currentWish();
  if (wish) wish.workSessionId = NEW_SESSION;
}
