import { formatChordForDisplay, parseCanonicalChord, type Platform } from '@vorn/kernel/keys';
import { useKernel, useSyncedValue } from '@vorn/kernel/react';
import { useCallback, useMemo } from 'react';

/** A chord as the person's keyboard shows it, or undefined for none. */
export function chordLabel(chord: string | undefined, platform: Platform): string | undefined {
  const parsed = chord && parseCanonicalChord(chord);
  return parsed ? formatChordForDisplay(parsed, platform).join(platform === 'mac' ? '' : '+') : undefined;
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** The chords in force, by command. */
export function useCommandChords(): Readonly<Record<string, readonly string[]>> {
  const { keyboard } = useKernel();
  const subscribe = useCallback((listener: () => void) => keyboard.subscribe(listener), [keyboard]);
  return useSyncedValue(subscribe, () => keyboard.resolution().byCommand, isSame);
}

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
