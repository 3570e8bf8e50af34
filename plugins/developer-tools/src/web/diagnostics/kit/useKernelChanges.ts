import { useKernel } from '@vorn/kernel/react';
import { useEffect, useReducer } from 'react';

/** Draws the view again whenever the kernel of this window changes, and answers that kernel. */
export function useKernelChanges() {
  const kernel = useKernel();
  const [, redraw] = useReducer((version: number) => version + 1, 0);
  useEffect(() => {
    const ends = [
      kernel.extensions.subscribe(redraw),
      kernel.onPluginStateChange(redraw),
      kernel.domainObjects.onChange(redraw),
      kernel.contextKeys.subscribe(redraw),
    ];
    return () => ends.forEach((end) => void end());
  }, [kernel]);
  return kernel;
}
