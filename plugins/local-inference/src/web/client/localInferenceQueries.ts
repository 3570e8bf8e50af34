import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { createMethodQueries, type MethodInput } from '@vorn/kernel/react';
import { type LocalInferenceClient, useLocalInferenceClient } from './useLocalInferenceClient';

type Method = keyof LocalInferenceClient;
type InputOf<Name extends Method> = MethodInput<LocalInferenceClient, Name>;

/** What a view may ask without saying more. */
type Question = {
  [Name in Method]: [] extends Parameters<LocalInferenceClient[Name]> ? Name : never;
}[Method];

const { key, query, call } = createMethodQueries<LocalInferenceClient>('local-inference');
export { key as localInferenceQueryKey, query as localInferenceQuery };

export const useLocalInferenceQuery = <Name extends Question>(method: Name) =>
  useQuery(query(useLocalInferenceClient(), method));

/** Calls a method that changes something. What it may have changed is asked anew, also when it failed. */
export function useLocalInferenceMutation<Name extends Method>(method: Name, invalidates: readonly Method[] = []) {
  const client = useLocalInferenceClient();
  const queries = useQueryClient();
  return useMutation({
    mutationFn: (input: InputOf<Name>) => call(client, method, input),
    onSettled: () => Promise.all(invalidates.map((name) => queries.invalidateQueries({ queryKey: key(name) }))),
  });
}
