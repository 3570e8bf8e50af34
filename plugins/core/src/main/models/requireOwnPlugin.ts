import { KERNEL_OWNER, KernelError, type CallerContext } from '@vorn/kernel';

const OWN_PLUGINS = ['vorn.core', 'vorn.shell'];

/** Lets through the plugins that show the settings, and the kernel itself in the main process. */
export function requireOwnPlugin({ pluginId, process }: CallerContext, refusal: string): void {
  if (OWN_PLUGINS.includes(pluginId) || (pluginId === KERNEL_OWNER && process === 'main')) return;
  throw new KernelError('PERMISSION_DENIED', refusal);
}
