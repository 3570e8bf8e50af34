import { formatChordForDisplay, parseCanonicalChord, type Platform } from '@vorn/kernel/keys';
import { useKernel, useSyncedValue } from '@vorn/kernel/react';
import { useCallback } from 'react';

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
