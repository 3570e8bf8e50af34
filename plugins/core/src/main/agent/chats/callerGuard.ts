import { type CallerContext, KernelError } from '@vorn/kernel';

/** Refuses callers that are neither among the plugins, nor this one, nor the kernel in the main process. */
export function createCallerGuard(pluginIds: readonly string[], message: string): (caller: CallerContext) => void {
  const allowed = new Set(['vorn.core', ...pluginIds]);
  return ({ pluginId, process }) => {
    const isKernel = pluginId === 'kernel' && process === 'main';
    if (!isKernel && !allowed.has(pluginId)) throw new KernelError('PERMISSION_DENIED', message);
  };
}
