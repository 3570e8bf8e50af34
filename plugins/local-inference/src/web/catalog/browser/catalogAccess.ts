import { queryOptions, useQueryClient } from '@tanstack/react-query';
import { messageOf } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { useEffect, useRef, useState } from 'react';
import { type CatalogDescriptor, modelServerObject, type SignInResult } from '../../../contracts';
import { localInferenceQueryKey } from '../../client/localInferenceQueries';
import { type LocalInferenceClient, useLocalInferenceClient } from '../../client/useLocalInferenceClient';

const FRESH_MS = 300_000;
/** How soon a list that could not be had is asked for again. */
const AGAIN_MS = 10_000;
const noCatalogs: readonly CatalogDescriptor[] = [];

/** The catalogs that there are. The first one is meant where none is named. */
export const useCatalogs = (): readonly CatalogDescriptor[] =>
  useDomainState(
    modelServerObject,
    ({ catalogs }) => catalogs,
    (one, other) => JSON.stringify(one) === JSON.stringify(other),
  ) ?? noCatalogs;

export const pickCatalog = (catalogs: readonly CatalogDescriptor[], source?: string): CatalogDescriptor | undefined =>
  catalogs.find((catalog) => catalog.source === source) ?? catalogs[0];

/** Reads the lists of models anew whenever a catalog or its account has changed. */
export function useFreshCatalogLists(): void {
  const queries = useQueryClient();
  const catalogs = useCatalogs();
  const known = useRef(catalogs);
  useEffect(() => {
    if (known.current === catalogs) return;
    known.current = catalogs;
    void queries.invalidateQueries({ queryKey: localInferenceQueryKey('listCatalog') });
  }, [queries, catalogs]);
}

/** Tells the accounts apart: nobody sees the list of who was signed in before. */
function accessKeyOf(catalog: CatalogDescriptor | undefined): string {
  if (!catalog) return 'unavailable';
  const { access } = catalog;
  return access.status === 'signed-in' ? `user:${access.accountKey}` : access.status;
}

const inputOf = (catalog: CatalogDescriptor | undefined) => (catalog ? { source: catalog.source } : undefined);

/** The models of a catalog, for the account that is signed in there. */
export const catalogQueryOptions = (client: LocalInferenceClient, catalog: CatalogDescriptor | undefined) =>
  queryOptions({
    queryKey: localInferenceQueryKey('listCatalog', catalog?.source ?? null, accessKeyOf(catalog)),
    queryFn: () => client.listCatalog(inputOf(catalog)),
    enabled: catalog?.access.status !== 'resolving',
    retry: false,
    staleTime: FRESH_MS,
    refetchInterval: ({ state }) =>
      state.status === 'error' && catalog?.access.status !== 'signed-out' ? AGAIN_MS : false,
  });

/** Finds out who is signed in to a catalog, and signs in. */
export function useCatalogSignIn(catalog: CatalogDescriptor | undefined) {
  const client = useLocalInferenceClient();
  const [isSigningIn, setSigningIn] = useState(false);
  const source = catalog?.source;
  useEffect(() => {
    // The catalog's state tells who is signed in.
    if (source !== undefined) client.resolveCatalogAccess({ source }).catch(() => {});
  }, [client, source]);
  return {
    isSigningIn,
    async signIn(): Promise<SignInResult> {
      setSigningIn(true);
      try {
        return await client.signInToCatalog(inputOf(catalog));
      } catch (error) {
        return { ok: false, reason: messageOf(error) };
      } finally {
        setSigningIn(false);
      }
    },
    // The sign-in itself tells how it ended.
    cancelSignIn: () => void client.cancelCatalogSignIn(inputOf(catalog)).catch(() => {}),
  };
}
