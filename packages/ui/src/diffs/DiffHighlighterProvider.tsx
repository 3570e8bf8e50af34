import { WorkerPoolContext } from '@pierre/diffs/react';
import { type ReactNode, useEffect } from 'react';
import { diffPool } from './diffPool';

/** Gives every diff below it the window's workers, and keeps their colours those of the theme. */
export function DiffHighlighterProvider({ codeTheme, children }: { codeTheme: string; children: ReactNode }) {
  // The library's own provider would end the workers with the last diff on the screen.
  const pool = diffPool(codeTheme);
  useEffect(() => {
    pool
      .setRenderOptions({ theme: codeTheme })
      .catch((error: unknown) => console.warn('Could not update syntax highlighting theme.', error));
  }, [pool, codeTheme]);
  return <WorkerPoolContext value={pool}>{children}</WorkerPoolContext>;
}
