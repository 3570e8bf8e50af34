import { useCallback } from 'react';
import { trackEvent } from '../builtin/trackEvent';
import { useSdk } from './KernelProvider';

/** Answers what sends an event about the program's use, in the name of the view's plugin. Nothing fails with it. */
export function useTrackEvent(): (event: string, data?: Record<string, unknown>) => void {
  const sdk = useSdk();
  return useCallback((event, data) => trackEvent(sdk, event, data), [sdk]);
}
