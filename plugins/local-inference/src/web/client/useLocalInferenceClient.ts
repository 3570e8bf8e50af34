/*
 * Joins the methods of two domain objects into one client, so that a query needs just a method's
 * name. Were both to hold the same name, the server's would win, being spread last.
 */
import type { DomainObjectMethods } from '@vorn/kernel';
import { useMethodsOf } from '@vorn/kernel/react';
import { useMemo } from 'react';
import { localModelsObject, modelServerObject } from '../../contracts';

/** Every method of the local models and of their server. */
export type LocalInferenceClient = DomainObjectMethods<typeof localModelsObject> &
  DomainObjectMethods<typeof modelServerObject>;

const UNAVAILABLE = 'The Local Model Server is unavailable.';

export function useLocalInferenceClient(): LocalInferenceClient {
  const models = useMethodsOf(localModelsObject, UNAVAILABLE);
  const server = useMethodsOf(modelServerObject, UNAVAILABLE);
  return useMemo(() => ({ ...models, ...server }), [models, server]);
}
