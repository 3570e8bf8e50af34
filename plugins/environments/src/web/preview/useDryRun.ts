import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import type { CondaEnvironment } from '../../contracts';
import { condaQueryOptions, useCondaMethods } from '../data/conda';
import { environmentTarget } from '../data/environmentNames';
import { readCondaError } from '../errors/readCondaError';
import { usePolicyTelemetry } from '../errors/useJobToasts';
import { useSettledValue } from '../search/useSettledValue';

interface DryRunOptions {
  environment: CondaEnvironment;
  packages: string[];
  channels?: string[] | undefined;
  /** How long the choice has to stay the same before it is tried. */
  delayMs: number;
  /** The same after one that failed. */
  delayAfterFailureMs?: number;
  errorFallback: string;
}

/** What a change would do to an environment, found out once the person has chosen. */
export function useDryRun(method: 'previewInstall' | 'previewUpdate', options: DryRunOptions) {
  const { environment, packages, channels, delayMs, delayAfterFailureMs = delayMs, errorFallback } = options;
  const report = usePolicyTelemetry();
  const wanted = { ...environmentTarget(environment), packages, ...(channels && { channels }) };
  const [hasFailed, setFailed] = useState(false);
  const request = useSettledValue(wanted, hasFailed ? delayAfterFailureMs : delayMs);
  const query = useQuery({
    ...condaQueryOptions(useCondaMethods(), method, request),
    enabled: request.packages.length > 0,
    retry: false,
    // The environment may be another one next time.
    staleTime: Infinity,
    gcTime: 0,
    placeholderData: keepPreviousData,
  });
  const { data, error, isFetching, isPlaceholderData } = query;
  if (hasFailed !== (error !== null)) setFailed(error !== null);
  useEffect(() => {
    if (error) report(error);
  }, [error, report]);
  const isWaiting = request !== wanted;
  const isCurrent = !isWaiting && !isFetching && !isPlaceholderData;
  return {
    /** What was chosen, whether it has been tried or not. */
    request: wanted,
    /** Only of exactly this choice. */
    preview: isCurrent && !error ? data : undefined,
    /** Also while the next one is found out. */
    lastPreview: error ? undefined : data,
    error: isCurrent && error ? readCondaError(error, errorFallback) : undefined,
    isRunning: isFetching && !isWaiting,
    isWaiting,
    retry: () => void query.refetch(),
  };
}

export type DryRun = ReturnType<typeof useDryRun>;
