import type { Value } from '@vorn/kernel';
import { useValue } from '@vorn/kernel/react';
import { lateView, useKeysForDialog } from '@vorn/ui';
import { useState } from 'react';
import { useSetFocus } from '../window/useSetFocus';

const SessionSearch = lateView(async () => (await import('./SessionSearch')).SessionSearch);

/** The search. It does not stand in the sidebar, which a narrow window hides. */
export function SessionSearchHost({ search }: { search: Value<boolean> }) {
  const isOpen = useValue(search);
  useKeysForDialog(isOpen);
  const setFocus = useSetFocus();
  // It stays once it was open: a dialog that goes at once gives the keyboard back to nobody.
  const [wasOpen, setWasOpen] = useState(false);
  if (isOpen && !wasOpen) setWasOpen(true);
  if (!wasOpen) return null;
  return <SessionSearch isOpen={isOpen} onClose={() => search.set(false)} onFocusWorkspace={setFocus} />;
}
