import type { DomainObjectDefinition } from '../definitions/domainObjects';
import type { DomainObjectHandle } from '../domain-objects/types';
import { KernelError } from '../errors';
import type { SdkDomainObjects } from './types';

/** An object that the code can't do without. While nobody provides it, this fails with the sentence. */
export function requireObject<Definition extends DomainObjectDefinition>(
  domainObjects: Pick<SdkDomainObjects, 'get'>,
  definition: Definition,
  unavailable: string,
): DomainObjectHandle<Definition> {
  const object = domainObjects.get(definition);
  if (!object) throw new KernelError('UNAVAILABLE', unavailable);
  return object;
}
