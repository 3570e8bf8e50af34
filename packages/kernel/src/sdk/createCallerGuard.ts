import type { CallerContext } from '../domain-objects/types';
import { KernelError } from '../errors';
import { KERNEL_OWNER } from '../ids';

/** Refuses every caller of a method but the plugins and the kernel itself in the main process. */
export function createCallerGuard(pluginIds: readonly string[], refusal: string): (caller: CallerContext) => void {
  return ({ pluginId, process }) => {
    const isKernel = pluginId === KERNEL_OWNER && process === 'main';
    if (!isKernel && !pluginIds.includes(pluginId)) throw new KernelError('PERMISSION_DENIED', refusal);
  };
}
