/*
 * Draws the sidebar entry that opens the saved page, with a badge for the number of saved items.
 * Count and highlight both come from domain state, so the entry follows changes made elsewhere.
 */
import { useDomainState, useSdk } from '@vorn/kernel/react';
import { savedItemsObject, sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { Bookmark } from 'lucide-react';
import { ListEntry } from './ListEntry';
import { openSavedPage, SAVED_VIEW_KEY } from '../../saved/openSavedPage';

/** The way to what was saved, above the sessions. */
export function SavedLink() {
  const sdk = useSdk();
  // Falls back to 0 while there is no state, which hides the badge just as an empty list does.
  const count = useDomainState(savedItemsObject, ({ items }) => items.length) ?? 0;
  const isActive = useDomainState(sessionsWindowObject, ({ view }) => view === SAVED_VIEW_KEY) ?? false;
  return (
    <ListEntry icon={Bookmark} isActive={isActive} onClick={() => openSavedPage(sdk, 'sidebar')}>
      Saved
      {count > 0 && (
        <span
          role="img"
          aria-label={`${count} saved`}
          className="ml-auto grid h-4.5 min-w-4.5 place-items-center rounded-full bg-primary-brand-badge px-1.25 text-2xs leading-none font-semibold text-primary-brand-badge-foreground tabular-nums"
        >
          {count}
        </span>
      )}
    </ListEntry>
  );
}
