import { kernelFlagSourcePoint, ownerOf, type PluginState } from '@vorn/kernel';
import type { RendererKernel } from '@vorn/kernel/window';
import { developerPlugin } from '../../../contracts';

/**
 * The plugins without which this page would be gone after the next start, with no way to turn them on again: its own,
 * those that it needs, and those that say which feature flags are on.
 */
export function lockedPlugins(kernel: RendererKernel): ReadonlySet<string> {
  const { id } = developerPlugin.manifest;
  const needed = Object.keys(kernel.manifest(id)?.requires ?? {}).map(ownerOf);
  const flagSources = kernel.discovery.contributions
    .filter(({ pointId }) => pointId === kernelFlagSourcePoint.id)
    .map(({ pluginId }) => pluginId);
  return new Set([id, ...needed, ...flagSources]);
}

/** Whether what runs differs from what is turned on. */
export const isRestartPending = (
  plugins: Readonly<Record<string, { state: PluginState }>>,
  turnedOff: ReadonlySet<string>,
): boolean => Object.entries(plugins).some(([id, { state }]) => (state === 'disabled') !== turnedOff.has(id));
