import { formatChordForDisplay, parseCanonicalChord, type Platform } from '@vorn/kernel/keys';
import { useKernel } from '@vorn/kernel/react';
import { useSyncExternalStore } from 'react';

/** A chord as the person's keyboard shows it, or undefined for none. */
export function chordLabel(chord: string | undefined, platform: Platform): string | undefined {
  const parsed = chord && parseCanonicalChord(chord);
  return parsed ? formatChordForDisplay(parsed, platform).join(platform === 'mac' ? '' : '+') : undefined;
}

/** The chords in force, by command. */
export function useCommandChords(): Readonly<Record<string, readonly string[]>> {
  const { keyboard } = useKernel();
  return useSyncExternalStore(
    (listener) => {
      const stop = keyboard.subscribe(listener);
      return () => void stop();
    },
    () => keyboard.resolution().byCommand,
  );
}
