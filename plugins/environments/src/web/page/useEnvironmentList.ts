import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { AS_IT_IS_NOW, condaQueryOptions, useCondaMethods } from '../data/conda';
import { isTransientCondaError } from '../errors/readCondaError';

const POLL_MS = 3000;

/** All environments. While conda is still starting they are asked for again and again. */
export function useEnvironmentList() {
  const list = useQuery({
    ...condaQueryOptions(useCondaMethods(), 'listEnvironments'),
    ...AS_IT_IS_NOW,
    retry: false,
    refetchInterval: ({ state }) => (isTransientCondaError(state.error) ? POLL_MS : false),
  });
  return { list, startingSince: useStartingSince(list) };
}

interface Outcome {
  status: 'pending' | 'error' | 'success';
  error: unknown;
  errorUpdatedAt: number;
}

/** When conda first said that it is not ready; undefined once there is another outcome. */
function useStartingSince({ status, error, errorUpdatedAt }: Outcome): number | undefined {
  const [since, setSince] = useState<number>();
  const isStarting = isTransientCondaError(error);
  const isResolved = status === 'success' || (status === 'error' && !isStarting);
  const next = isResolved ? undefined : (since ?? (isStarting ? errorUpdatedAt : undefined));
  if (next !== since) setSince(next);
  return next;
}
