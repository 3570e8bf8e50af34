import { useCallback } from 'react';
import { useKernel } from './KernelProvider';
import { useSyncedValue } from './useSyncedValue';

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

function useKeyboardSubscription() {
  const { keyboard } = useKernel();
  return useCallback((listener: () => void) => keyboard.subscribe(listener), [keyboard]);
}

/** The chords in force, by command. */
export function useCommandChords(): Readonly<Record<string, readonly string[]>> {
  const { keyboard } = useKernel();
  return useSyncedValue(useKeyboardSubscription(), () => keyboard.resolution().byCommand, isSame);
}

/** The first chord of a command; undefined while it has none. */
export function useCommandChord(command: string): string | undefined {
  const { keyboard } = useKernel();
  return useSyncedValue(useKeyboardSubscription(), () => keyboard.resolution().byCommand[command]?.[0]);
}
