import { kernelFlagsObject } from '@vorn/kernel';
import { useDomainState, useKernel } from '@vorn/kernel/react';
import { useCallback } from 'react';

export const useFlagEnabled = (flag: string): boolean =>
  useDomainState(kernelFlagsObject, ({ flags }) => flags[flag]?.value === true) === true;

/** Answers the path of a file that was dropped or chosen. */
export function usePathForFile(): (file: File) => string | null {
  const kernel = useKernel();
  return useCallback((file) => kernel.pathForFile(file), [kernel]);
}
