import { usePaletteOpen, useShortcutsDialog } from '../frame/ShellUi';
import { LateView } from '../LateView';

const loadPalette = () => import('./ShellCommandPalette');
const loadShortcuts = () => import('./ShortcutsDialog');

/** The palette and the list of shortcuts. */
export function LateOverlays() {
  const [isPaletteOpen] = usePaletteOpen();
  const [areShortcutsOpen] = useShortcutsDialog();
  return (
    <>
      <LateView load={loadPalette} isWanted={isPaletteOpen} />
      <LateView load={loadShortcuts} isWanted={areShortcutsOpen} />
    </>
  );
}
