import { type CallerContext, KernelError, kernelWindowsObject, type PluginSdk } from '@vorn/kernel';
import type { TargetWindow } from '../../contracts';

/**
 * The window that a request is for: the named one, else the caller's unless it is a secondary one, else the main window,
 * else any that shows the frame.
 */
export function resolveTargetWindow(
  { domainObjects }: Pick<PluginSdk, 'domainObjects'>,
  { windowId }: TargetWindow,
  caller: CallerContext,
  frameWindows: readonly string[],
): string {
  if (windowId !== undefined) return windowId;
  const windows = domainObjects.get(kernelWindowsObject)?.getState().windows ?? {};
  if (caller.windowId !== undefined && windows[caller.windowId]?.role !== 'secondary') return caller.windowId;
  const main = Object.keys(windows).find((id) => windows[id]?.role === 'main');
  const target = main ?? frameWindows[0];
  if (target === undefined) throw new KernelError('UNAVAILABLE', 'No window is open to show this in.');
  return target;
}
