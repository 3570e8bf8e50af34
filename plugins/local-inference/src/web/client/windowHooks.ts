import { kernelFlagsObject, trackEvent } from '@vorn/kernel';
import { useDomainState, useKernel, useSdk } from '@vorn/kernel/react';
import { useCallback } from 'react';

/** Sends an event about the use of local models. Nothing fails with it. */
export function useLocalInferenceTelemetry(): (event: string, data?: Record<string, unknown>) => void {
  const sdk = useSdk();
  return useCallback((event, data = {}) => trackEvent(sdk, event, data), [sdk]);
}

export const useFlagEnabled = (flag: string): boolean =>
  useDomainState(kernelFlagsObject, ({ flags }) => flags[flag]?.value === true) === true;

/** Answers the path of a file that was dropped or chosen. */
export function usePathForFile(): (file: File) => string | null {
  const kernel = useKernel();
  return useCallback((file) => kernel.pathForFile(file), [kernel]);
}
