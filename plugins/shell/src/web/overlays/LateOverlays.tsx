import { useShellState } from '../frame/ShellUi';
import { LateView } from '../LateView';

const loadPalette = () => import('./CommandPaletteHost');
const loadShortcuts = () => import('./ShortcutsDialog');

/** The palette and the list of shortcuts. */
export const LateOverlays = () => (
  <>
    <LateView load={loadPalette} isWanted={useShellState((state) => state.isPaletteOpen)} />
    <LateView load={loadShortcuts} isWanted={useShellState((state) => state.areShortcutsOpen)} />
  </>
);
