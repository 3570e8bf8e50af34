import { lazy, Suspense, useState } from 'react';
import { useShellState } from '../frame/ShellUi';

const CommandPaletteHost = lazy(() => import('./CommandPaletteHost'));
const ShortcutsDialog = lazy(() => import('./ShortcutsDialog'));

/** Whether it was ever true. */
function useOnce(isWanted: boolean): boolean {
  const [wasWanted, setWanted] = useState(isWanted);
  if (isWanted && !wasWanted) setWanted(true);
  return wasWanted || isWanted;
}

/** What the first screen does without: each loads when it is first opened, and stays. */
export function LateOverlays() {
  const hasPalette = useOnce(useShellState((state) => state.isPaletteOpen));
  const hasShortcuts = useOnce(useShellState((state) => state.areShortcutsOpen));
  return (
    <Suspense>
      {hasPalette && <CommandPaletteHost />}
      {hasShortcuts && <ShortcutsDialog />}
    </Suspense>
  );
}
