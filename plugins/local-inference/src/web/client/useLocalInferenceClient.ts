import { type DomainObjectDefinition, type DomainObjectHandle, KernelError } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { useMemo } from 'react';
import { localModelsObject, modelServerObject } from '../../contracts';

type MethodsOf<Definition extends DomainObjectDefinition> = DomainObjectHandle<Definition>['methods'];

/** Every method of the local models and of their server. */
export type LocalInferenceClient = MethodsOf<typeof localModelsObject> & MethodsOf<typeof modelServerObject>;

const unavailable = () => Promise.reject(new KernelError('UNAVAILABLE', 'The Local Model Server is unavailable.'));

/** All methods of an object; without it, each fails with a sentence. */
function methodsOf<Definition extends DomainObjectDefinition>(
  definition: Definition,
  handle: DomainObjectHandle<Definition> | undefined,
): MethodsOf<Definition> {
  const names = Object.keys(definition.methods) as (keyof MethodsOf<Definition>)[];
  const methods = names.map((name) => [name, handle?.methods[name] ?? unavailable]);
  return Object.fromEntries(methods) as MethodsOf<Definition>;
}

export function useLocalInferenceClient(): LocalInferenceClient {
  const models = useDomainObject(localModelsObject);
  const server = useDomainObject(modelServerObject);
  return useMemo(
    () => ({ ...methodsOf(localModelsObject, models), ...methodsOf(modelServerObject, server) }),
    [models, server],
  );
}
