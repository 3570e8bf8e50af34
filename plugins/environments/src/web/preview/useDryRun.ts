import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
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
  errorFallback: string;
}

/** What a change would do to an environment, found out once the person has chosen. */
export function useDryRun(method: 'previewInstall' | 'previewUpdate', options: DryRunOptions) {
  const { environment, packages, channels, delayMs, errorFallback } = options;
  const report = usePolicyTelemetry();
  const wanted = { ...environmentTarget(environment), packages, ...(channels && { channels }) };
  const request = useSettledValue(wanted, delayMs);
  const query = useQuery({
    ...condaQueryOptions(useCondaMethods(), method, request),
    enabled: request.packages.length > 0,
    retry: false,
    // The environment may be another one next time.
    staleTime: Infinity,
    gcTime: 0,
  });
  const { data, error, isFetching } = query;
  useEffect(() => {
    if (error) report(error);
  }, [error, report]);
  const isWaiting = request !== wanted;
  const isCurrent = !isWaiting && !isFetching;
  return {
    /** What was chosen, whether it has been tried or not. */
    request: wanted,
    /** Only of exactly this choice. */
    preview: isCurrent && !error ? data : undefined,
    error: isCurrent && error ? readCondaError(error, errorFallback) : undefined,
    isRunning: isFetching && !isWaiting,
    isWaiting,
    retry: () => void query.refetch(),
  };
}

export type DryRun = ReturnType<typeof useDryRun>;
