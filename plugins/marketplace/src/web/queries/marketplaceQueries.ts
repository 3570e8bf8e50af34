import { keepPreviousData, queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { type DomainObjectMethods, KernelError } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { type MarketplaceListing, marketplaceObject } from '../../contracts';

type Methods = DomainObjectMethods<typeof marketplaceObject>;
type Method = keyof Methods;
type Input<Name extends Method> = Parameters<Methods[Name]>[0];
type Answer<Name extends Method> = Awaited<ReturnType<Methods[Name]>>;

const STARTING_CHECK_MS = 3000;

/** Stands in while the object is not provided, so that no view has to ask for it. */
const unavailable = new Proxy({} as Methods, {
  get: () => async () => {
    throw new KernelError('UNAVAILABLE', 'The Marketplace is unavailable.');
  },
});

const useMarketplaceMethods = (): Methods => useDomainObject(marketplaceObject)?.methods ?? unavailable;

/** The types of all methods together are more than the compiler can see through. */
const callMethod = <Name extends Method>(methods: Methods, method: Name, input: Input<Name>) =>
  (methods[method] as unknown as (given: Input<Name>) => Promise<Answer<Name>>)(input);

export const marketplaceQueryKey = (method: Method, ...input: readonly unknown[]) =>
  ['marketplace', method, ...input] as const;

const marketplaceQuery = <Name extends Method>(methods: Methods, method: Name, input: Input<Name>) =>
  queryOptions({
    queryKey: marketplaceQueryKey(method, input),
    queryFn: () => callMethod(methods, method, input),
    // The agent runs on this computer, also without a network.
    networkMode: 'always',
  });

/** Everything there is, with the states of the given workspace. While another one loads, the last list stays. */
export const useMarketplaceListing = (input: Input<'list'>) =>
  useQuery({
    ...marketplaceQuery(useMarketplaceMethods(), 'list', input),
    placeholderData: keepPreviousData,
    // What was wrong when the page was left may be repaired.
    staleTime: 0,
    // A server that is still starting has no state yet, and nobody tells when it has.
    refetchInterval: ({ state }) => (state.data && isSomeMcpStarting(state.data) ? STARTING_CHECK_MS : false),
  });

const isSomeMcpStarting = ({ installed, mcpInstallationStatuses }: MarketplaceListing): boolean =>
  installed.some(
    ({ type, id, scope, workspaceId }) =>
      type === 'mcp' && !mcpInstallationStatuses[`${id}:${scope === 'workspace' ? workspaceId : scope}`],
  );

/** Which of the commands are missing, and what installs them. */
export const useCheckedCommands = (commands: string[]) =>
  useQuery({
    ...marketplaceQuery(useMarketplaceMethods(), 'checkCommands', { commands }),
    enabled: commands.length > 0,
  });

/** Every change has the list read anew, also one that failed: it may have done a part. */
export function useMarketplaceMutation<Name extends Exclude<Method, 'list' | 'checkCommands'>>(method: Name) {
  const methods = useMarketplaceMethods();
  const queries = useQueryClient();
  return useMutation({
    mutationFn: (input: Input<Name>) => callMethod(methods, method, input),
    onSettled: () => void queries.invalidateQueries({ queryKey: marketplaceQueryKey('list') }),
    networkMode: 'always',
  });
}
