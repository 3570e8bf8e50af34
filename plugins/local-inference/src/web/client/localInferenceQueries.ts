import { queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { type LocalInferenceClient, useLocalInferenceClient } from './useLocalInferenceClient';

type Method = keyof LocalInferenceClient;
type AnswerOf<Name extends Method> = Awaited<ReturnType<LocalInferenceClient[Name]>>;
type InputOf<Name extends Method> = Parameters<LocalInferenceClient[Name]>[0];

/** What a view may ask without saying more. */
type Question = {
  [Name in Method]: [] extends Parameters<LocalInferenceClient[Name]> ? Name : never;
}[Method];

/** The key of a method's answer, with what it was asked about. */
export const localInferenceQueryKey = (method: Method, ...about: readonly unknown[]): readonly unknown[] => [
  'local-inference',
  method,
  ...about,
];

export const localInferenceQuery = <Name extends Question>(client: LocalInferenceClient, method: Name) =>
  queryOptions({
    queryKey: localInferenceQueryKey(method),
    queryFn: () => (client[method] as () => Promise<AnswerOf<Name>>)(),
  });

export const useLocalInferenceQuery = <Name extends Question>(method: Name) =>
  useQuery(localInferenceQuery(useLocalInferenceClient(), method));

/** Calls a method that changes something. What it may have changed is asked anew, also when it failed. */
export function useLocalInferenceMutation<Name extends Method>(method: Name, invalidates: readonly Method[] = []) {
  const client = useLocalInferenceClient();
  const queries = useQueryClient();
  return useMutation({
    mutationFn: (input: InputOf<Name>) => (client[method] as (given: InputOf<Name>) => Promise<AnswerOf<Name>>)(input),
    onSettled: () =>
      Promise.all(invalidates.map((name) => queries.invalidateQueries({ queryKey: localInferenceQueryKey(name) }))),
  });
}
