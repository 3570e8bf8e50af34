import { keepPreviousData, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import type { DomainObjectMethods } from '@vorn/kernel';
import { createMethodQueries, type MethodInput, useDomainState, useMethodsOf } from '@vorn/kernel/react';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { type InstalledItem, type MarketplaceListing, marketplaceObject } from '../../contracts';
import { listWorkspaceTargets } from '../../shared/listWorkspaceTargets';

type Methods = DomainObjectMethods<typeof marketplaceObject>;
type Method = keyof Methods;
type Input<Name extends Method> = MethodInput<Methods, Name>;
const STARTING_CHECK_MS = 3000;

const { key, call, query } = createMethodQueries<Methods>('marketplace');
/** @public */
export const marketplaceQueryKey = key;

const useMarketplaceMethods = (): Methods => useMethodsOf(marketplaceObject, 'The Marketplace is unavailable.');

/** Everything there is, with the states of the given workspace. While another one loads, the last list stays. */
export function useMarketplaceListing(input: Input<'list'>) {
  const methods = useMarketplaceMethods();
  // A workspace can come, go or be renamed while the page is open.
  const targets = useDomainState(workspacesObject, ({ workspaces }) =>
    JSON.stringify(listWorkspaceTargets(workspaces)),
  );
  return useQuery({
    queryKey: key('list', input, targets),
    queryFn: () => call(methods, 'list', input),
    networkMode: 'always',
    placeholderData: keepPreviousData,
    // What was wrong when the page was left may be repaired.
    staleTime: 0,
    // A server that is still starting has no state yet, and nobody tells when it has.
    refetchInterval: ({ state }) => (state.data && isSomeMcpStarting(state.data) ? STARTING_CHECK_MS : false),
  });
}

const isSomeMcpStarting = ({ installed, mcpInstallationStatuses }: MarketplaceListing): boolean =>
  installed.some(
    ({ type, id, scope, workspaceId }) =>
      type === 'mcp' && !mcpInstallationStatuses[`${id}:${scope === 'workspace' ? workspaceId : scope}`],
  );

/** Which of the commands are missing, and what installs them. */
export const useCheckedCommands = (commands: string[]) =>
  useQuery({
    ...query(useMarketplaceMethods(), 'checkCommands', { commands }),
    enabled: commands.length > 0,
  });

/** Every change has the list read anew, also one that failed: it may have done a part. */
export function useMarketplaceMutation<Name extends Exclude<Method, 'list' | 'checkCommands'>>(
  method: Name,
  onSuccess?: (input: Input<Name>) => void,
) {
  const methods = useMarketplaceMethods();
  const queries = useQueryClient();
  return useMutation({
    mutationFn: (input: Input<Name>) => call(methods, method, input),
    onSuccess: (_, input) => onSuccess?.(input),
    onSettled: () => void queries.invalidateQueries({ queryKey: key('list') }),
    networkMode: 'always',
  });
}

/** Changes the list at once. To read it anew takes longer, because it asks all MCP servers. */
function useInstalledChange(change: (installed: InstalledItem[], place: InstalledItem) => InstalledItem[]) {
  const queries = useQueryClient();
  return ({ item, scope, workspaceId }: Input<'remove'>) =>
    queries.setQueriesData<MarketplaceListing>(
      { queryKey: key('list') },
      (listing) => listing && { ...listing, installed: change(listing.installed, { ...item, scope, workspaceId }) },
    );
}

export const useInstall = () =>
  useMarketplaceMutation(
    'install',
    useInstalledChange((installed, place) => [...installed, place]),
  );

export const useRemoval = () =>
  useMarketplaceMutation(
    'remove',
    useInstalledChange((installed, { type, id, scope, workspaceId }) =>
      installed.filter(
        (one) => one.type !== type || one.id !== id || one.scope !== scope || one.workspaceId !== workspaceId,
      ),
    ),
  );
