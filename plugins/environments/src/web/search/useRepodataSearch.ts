import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useDomainState } from '@vorn/kernel/react';
import { accountObject } from '@vorn/plugin-fernhold/contracts';
import { useState } from 'react';
import type { RepodataFindResult } from '../../contracts';
import { condaQueryKey, useCondaMethods } from '../data/conda';
import { useSettledValue } from './useSettledValue';

const PAGE = 50;
const MAX_PACKAGES = 500;
const TYPING_MS = 200;

interface SearchOptions {
  /** False until it is known which channels there are. */
  isReady: boolean;
  query: string;
  channels: string[] | undefined;
}

const nothingFound: RepodataFindResult = { packages: [], truncated: false };

/** Searches the channels while the person types, and further down as they scroll. */
export function useRepodataSearch({ isReady, query, channels }: SearchOptions) {
  const conda = useCondaMethods();
  const text = query.trim();
  const wanted = { ...(text !== '' && { query: text }), ...(channels && { channels }) };
  const search = useSettledValue(wanted, TYPING_MS);
  // Whoever signs in may find more.
  const account = useDomainState(accountObject, ({ session }) => session.status);
  const key = JSON.stringify({ search, account });
  const [page, setPage] = useState({ key, limit: PAGE });
  const limit = page.key === key ? page.limit : PAGE;

  const found = useQuery({
    queryKey: condaQueryKey('findRepodata', { key, limit }),
    queryFn: async () => {
      // A search that fails has found nothing: the next letter tries again.
      const { packages, truncated } = await conda.findRepodata({ ...search, limit }).catch(() => nothingFound);
      return { key, limit, truncated, packages: [...new Map(packages.map((entry) => [entry.name, entry])).values()] };
    },
    enabled: isReady,
    placeholderData: keepPreviousData,
    networkMode: 'always',
  });
  const current = found.data?.key === key && search === wanted ? found.data : undefined;
  const loadingMore = current !== undefined && current.limit < limit;
  const hasMore = current?.truncated === true && current.limit < MAX_PACKAGES;
  return {
    /** Those of the last search stay until the next has answered. */
    packages: found.data?.packages ?? [],
    loading: current === undefined,
    loadingMore,
    hasMore,
    /** There are more than are ever shown. */
    atCap: current?.truncated === true && current.limit >= MAX_PACKAGES,
    loadMore(): void {
      if (hasMore && !loadingMore) setPage({ key, limit: Math.min(limit + PAGE, MAX_PACKAGES) });
    },
  };
}

export type RepodataSearch = ReturnType<typeof useRepodataSearch>;
