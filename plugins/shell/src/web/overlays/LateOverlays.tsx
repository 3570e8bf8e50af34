import { useKeysForDialog } from '@vorn/ui';
import { usePaletteOpen, useShortcutsDialog } from '../ShellUi';
import { LateView } from '../LateView';
import { LateSettings } from '../settings/LateSettings';
import { useEffect } from 'react';

const loadPalette = () => import('./ShellCommandPalette');
const loadShortcuts = () => import('./ShortcutsDialog');

/** The palette and the list of shortcuts. The settings, which are a page, also load before they are wanted. */
export function LateOverlays() {
  const [isPaletteOpen] = usePaletteOpen();
  const [areShortcutsOpen] = useShortcutsDialog();
  useKeysForDialog(isPaletteOpen);
  useKeysForDialog(areShortcutsOpen);
  useEffect(() => {
    const idle = requestIdleCallback(LateSettings.preload);
    return () => cancelIdleCallback(idle);
  }, []);
  return (
    <>
      <LateView load={loadPalette} isWanted={isPaletteOpen} />
      <LateView load={loadShortcuts} isWanted={areShortcutsOpen} />
    </>
  );
}
