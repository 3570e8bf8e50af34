import { type QueryClient, queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { type DomainObjectMethods, KernelError, trackEvent } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { condaObject, type CondaStatus } from '../../contracts';

type CondaMethods = DomainObjectMethods<typeof condaObject>;
type CondaMethod = keyof CondaMethods;
type Input<Method extends CondaMethod> = Parameters<CondaMethods[Method]>[0];
type Answer<Method extends CondaMethod> = Awaited<ReturnType<CondaMethods[Method]>>;

/** The types of all methods together are more than the compiler can see through. */
const callConda = <Method extends CondaMethod>(methods: CondaMethods, method: Method, input: Input<Method>) =>
  (methods[method] as unknown as (given: Input<Method>) => Promise<Answer<Method>>)(input);

/** Stands in while the object is not provided, so that no view has to ask for it. */
const unavailable = new Proxy({} as CondaMethods, {
  get: () => async () => {
    throw new KernelError('UNAVAILABLE', 'Conda Environments is unavailable.');
  },
});

export const useCondaMethods = (): CondaMethods => useDomainObject(condaObject)?.methods ?? unavailable;

/** Undefined while the object is not provided. */
export const useCondaStatus = (): CondaStatus | undefined => useDomainState(condaObject, ({ status }) => status);

export const condaQueryKey = (method: CondaMethod, input?: unknown) =>
  ['environments', method, ...(input === undefined ? [] : [input])] as const;

export const condaQueryOptions = <Method extends CondaMethod>(
  methods: CondaMethods,
  method: Method,
  input?: Input<Method>,
) =>
  queryOptions({
    queryKey: condaQueryKey(method, input),
    queryFn: () => callConda(methods, method, input as Input<Method>),
    // Conda runs on this computer, also without a network.
    networkMode: 'always',
  });

export const useCondaQuery = <Method extends CondaMethod>(method: Method, input?: Input<Method>) =>
  useQuery(condaQueryOptions(useCondaMethods(), method, input));

/** Has what these methods answered read anew. Settles when what is on the screen has been. */
export async function invalidateCondaQueries(queries: QueryClient, methods: readonly CondaMethod[]): Promise<void> {
  await Promise.all(methods.map((method) => queries.invalidateQueries({ queryKey: condaQueryKey(method) })));
}

/**
 * A change through one method. Its promise settles when the change is made and what it made old has been read anew, also
 * when the view that began it is gone by then.
 */
export function useCondaMutation<Method extends CondaMethod>(method: Method, invalidates: readonly CondaMethod[] = []) {
  const methods = useCondaMethods();
  const queries = useQueryClient();
  return useMutation({
    mutationKey: condaQueryKey(method),
    mutationFn: (input: Input<Method>) => callConda(methods, method, input),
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
