import { type QueryClient, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { type DomainObjectMethods, trackEvent } from '@vorn/kernel';
import {
  createMethodQueries,
  type MethodInput,
  useDomainObject,
  useDomainState,
  useMethodsOf,
  useSdk,
} from '@vorn/kernel/react';
import { useEffect } from 'react';
import { condaObject, type CondaStatus } from '../../contracts';

type CondaMethods = DomainObjectMethods<typeof condaObject>;
type CondaMethod = keyof CondaMethods;
type Input<Method extends CondaMethod> = MethodInput<CondaMethods, Method>;

const { key, query, call } = createMethodQueries<CondaMethods>('environments');
export { key as condaQueryKey, query as condaQueryOptions };

export const useCondaMethods = (): CondaMethods => useMethodsOf(condaObject, 'Conda Environments is unavailable.');

/** Undefined while the object is not provided. */
export const useCondaStatus = (): CondaStatus | undefined => useDomainState(condaObject, ({ status }) => status);

export const useCondaQuery = <Method extends CondaMethod>(method: Method, input?: Input<Method>) =>
  useQuery(query(useCondaMethods(), method, input));

/** For the pages that show what there is: environments are changed in a terminal, too, which tells nobody. */
export const AS_IT_IS_NOW = { refetchOnMount: 'always', refetchOnWindowFocus: 'always' } as const;

/** Has what these methods answered read anew. Settles when what is on the screen has been. */
export async function invalidateCondaQueries(queries: QueryClient, methods: readonly CondaMethod[]): Promise<void> {
  await Promise.all(methods.map((method) => queries.invalidateQueries({ queryKey: key(method) })));
}

/** The agent and other windows change environments, too. */
export function useChangesElsewhere(): void {
  const conda = useDomainObject(condaObject);
  const queries = useQueryClient();
  useEffect(() => {
    const stop = conda?.on('job-progress', ({ status }) => {
      const hasEnded = status !== 'queued' && status !== 'running';
      if (hasEnded) void invalidateCondaQueries(queries, ['listEnvironments', 'listPackages']);
    });
    return () => void stop?.();
  }, [conda, queries]);
}

/**
 * A change through one method. Its promise settles when the change is made and what it made old has been read anew, also
 * when the view that began it is gone by then.
 */
export function useCondaMutation<Method extends CondaMethod>(method: Method, invalidates: readonly CondaMethod[] = []) {
  const methods = useCondaMethods();
  const queries = useQueryClient();
  return useMutation({
    mutationKey: key(method),
    mutationFn: (input: Input<Method>) => call(methods, method, input),
    onSuccess: () => invalidateCondaQueries(queries, invalidates),
    // Half of it may be in place. Nobody waits for that to learn what went wrong.
    onError: () => void invalidateCondaQueries(queries, invalidates),
    networkMode: 'always',
  });
}

export function useEnvironmentsTelemetry(): (event: string, data?: Record<string, unknown>) => void {
  const sdk = useSdk();
  return (event, data) => trackEvent(sdk, event, data);
}
