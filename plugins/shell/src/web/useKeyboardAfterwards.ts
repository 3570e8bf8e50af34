import { useExclusiveContribution } from '@vorn/kernel/react';
import { mainPoint } from '@vorn/plugin-shell/contracts';
import { useEffect, useRef } from 'react';

/** For what covers the page: when it is gone, the main view may take the keyboard. */
export function useKeyboardAfterwards(): void {
  const { winner } = useExclusiveContribution(mainPoint);
  const main = useRef(winner);
  main.current = winner;
  useEffect(() => () => void requestAnimationFrame(() => main.current?.implementation?.takeKeyboard?.()), []);
}
