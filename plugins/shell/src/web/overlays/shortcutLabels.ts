import { chordLabel } from '@vorn/kernel/keys';
import { useCommandChords, useKernel } from '@vorn/kernel/react';
import { useMemo } from 'react';

/** What to press for each command that has keys: the first of its chords. */
export function useShortcutLabels(): ReadonlyMap<string, string> {
  const { platform } = useKernel().keyboard;
  const chords = useCommandChords();
  return useMemo(
    () =>
      new Map(
        Object.entries(chords).flatMap(([key, [first]]) => {
          const label = chordLabel(first, platform);
          return label === undefined ? [] : [[key, label] as const];
        }),
      ),
    [chords, platform],
  );
}
