/*
 * Asks the engine what an install would change, after the choice has rested for a while, and
 * reports failures to policy telemetry. The caller gets the present request along with a preview
 * or an error, and neither while the answer is still out.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import type { CondaEnvironment } from '../../contracts';
import { condaQueryOptions, useCondaMethods } from '../data/conda';
import { environmentTarget } from '../data/environmentNames';
import { readCondaError } from '../errors/readCondaError';
import { usePolicyTelemetry } from '../errors/useJobToasts';
import { useSettledValue } from '../search/useSettledValue';

const CHOOSING_MS = 1500;

interface InstallRequest {
  environment: CondaEnvironment;
  packages: string[];
  channels: string[] | undefined;
}

/** What an install would change, found out once the person has chosen. An answer counts for exactly what it was asked. */
export function useInstallPreview({ environment, packages, channels }: InstallRequest) {
  const report = usePolicyTelemetry();
  const wanted = { ...environmentTarget(environment), packages, ...(channels && { channels }) };
  const request = useSettledValue(wanted, CHOOSING_MS);
  // Nothing is asked without packages, and a failure is not retried by itself; retry asks again.
  const query = useQuery({
    ...condaQueryOptions(useCondaMethods(), 'previewInstall', request),
    enabled: request.packages.length > 0,
    retry: false,
    // The environment may be another one next time.
    staleTime: Infinity,
    gcTime: 0,
  });
  const { error } = query;
  useEffect(() => {
    if (error) report(error);
  }, [error, report]);
  // Compared by identity: the settled value has to be the very object built in this render. Until
  // then an earlier answer is held back, so that it is not taken for the new choice.
  const isCurrent = request === wanted && !query.isFetching;
  return {
    request: wanted,
    preview: isCurrent && !error ? query.data : undefined,
    error: isCurrent && error ? readCondaError(error, 'Could not preview the install.') : undefined,
    retry: () => void query.refetch(),
  };
}

export type InstallPreview = ReturnType<typeof useInstallPreview>;
