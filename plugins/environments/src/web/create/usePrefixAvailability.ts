/*
 * Turns the folder a person types into one availability state. The text passes a delay, a path
 * check and a conda query, and the returns at the end test these in order, so the first that has
 * not passed decides.
 */
import { useQuery } from '@tanstack/react-query';
import { CondaPrefix } from '../../contracts';
import { condaQueryOptions, useCondaMethods } from '../data/conda';
import { useSettledValue } from '../search/useSettledValue';
import type { PrefixAvailability } from './prefixAvailability';

const TYPING_MS = 400;

/** Whether a new environment can be made in a folder, asked once the person has stopped typing. */
export function usePrefixAvailability(prefix: string | undefined): PrefixAvailability {
  const settled = useSettledValue(prefix, TYPING_MS);
  const isPath = CondaPrefix.safeParse(settled).success;
  const check = useQuery({
    ...condaQueryOptions(useCondaMethods(), 'checkPrefix', { prefix: settled ?? '' }),
    enabled: isPath,
    staleTime: 0,
    retry: false,
  });
  if (prefix === undefined) return { status: 'idle' };
  // Until the delay is over, isPath and check still speak of the earlier text, so this comes
  // before both: going from /a to /b gives checking, not the answer for /a.
  if (settled !== prefix) return { status: 'checking' };
  if (!isPath) return { status: 'unavailable', reason: 'invalid-path' };
  if (check.isFetching || check.isPending) return { status: 'checking' };
  if (check.isError) return { status: 'error' };
  return check.data.available ? { status: 'available' } : { status: 'unavailable', reason: check.data.reason };
}
