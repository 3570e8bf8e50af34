import { useKeysForDialog } from '@vorn/ui';
import { lazy, Suspense, useState, useSyncExternalStore } from 'react';
import { useSetFocus } from '../window/useSetFocus';
import type { SessionSearchDialog } from './sessionSearchDialog';

const SessionSearch = lazy(async () => ({ default: (await import('./SessionSearch')).SessionSearch }));

/** The search. It does not stand in the sidebar, which a narrow window hides. */
export function SessionSearchHost({ search }: { search: SessionSearchDialog }) {
  const isOpen = useSyncExternalStore(search.subscribe, () => search.isOpen);
  useKeysForDialog(isOpen);
  const setFocus = useSetFocus();
  // It stays once it was open: a dialog that goes at once gives the keyboard back to nobody.
  const [wasOpen, setWasOpen] = useState(false);
  if (isOpen && !wasOpen) setWasOpen(true);
  if (!wasOpen) return null;
  return (
    <Suspense>
      <SessionSearch isOpen={isOpen} onClose={() => search.set(false)} onFocusWorkspace={setFocus} />
    </Suspense>
  );
}
