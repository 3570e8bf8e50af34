import { queryOptions } from '@tanstack/react-query';
import type { DomainObjectDefinition } from '../definitions/domainObjects';
import type { DomainObjectMethods } from '../domain-objects/types';
import { KernelError } from '../errors';
import { useDomainObject } from './domainObjectHooks';

export type MethodInput<Methods, Name extends keyof Methods> = Methods[Name] extends (...input: infer Inputs) => unknown
  ? Inputs[0]
  : never;
type Answer<Methods, Name extends keyof Methods> = Methods[Name] extends (...input: never) => Promise<infer Output>
  ? Output
  : never;

/** The methods of domain objects for a window's queries, whose keys begin with the scope. */
export function createMethodQueries<Methods extends object>(scope: string) {
  type Method = keyof Methods & string;

  const key = (method: Method, ...about: readonly unknown[]) => [scope, method, ...about] as const;

  const call = <Name extends Method>(methods: Methods, method: Name, input: MethodInput<Methods, Name>) =>
    (methods[method] as (given: MethodInput<Methods, Name>) => Promise<Answer<Methods, Name>>)(input);

  const query = <Name extends Method>(methods: Methods, method: Name, input?: MethodInput<Methods, Name>) =>
    queryOptions({
      queryKey: key(method, ...(input === undefined ? [] : [input])),
      queryFn: () => call(methods, method, input as MethodInput<Methods, Name>),
      // The main process is on this computer, also without a network.
      networkMode: 'always',
    });

  return { key, call, query };
}

/** The methods of an object. While it is not provided, each fails with the sentence, so that no view has to ask for it. */
export function useMethodsOf<Definition extends DomainObjectDefinition>(
  definition: Definition,
  unavailable: string,
): DomainObjectMethods<Definition> {
  return useDomainObject(definition)?.methods ?? standIn(definition, unavailable);
}

const standIns = new WeakMap<DomainObjectDefinition, object>();

function standIn<Definition extends DomainObjectDefinition>(
  definition: Definition,
  sentence: string,
): DomainObjectMethods<Definition> {
  const fail = () => Promise.reject(new KernelError('UNAVAILABLE', sentence));
  const known =
    standIns.get(definition) ?? Object.fromEntries(Object.keys(definition.methods).map((name) => [name, fail]));
  standIns.set(definition, known);
  return known as DomainObjectMethods<Definition>;
}
