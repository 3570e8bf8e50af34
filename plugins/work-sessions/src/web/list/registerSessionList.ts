/*
 * Empties the order of visible sessions first; then, unless the kernel context marks a secondary
 * window, it puts the list into the left sidebar and hands over legacy pins.
 */
import type { PluginSdk } from '@vorn/kernel';
import { handOverLegacyPins } from '../handOver';
import { SessionList } from './view/SessionList';
import { visibleSessionOrder } from './visibleSessionOrder';
import { workSessionsPlugin } from '../../contracts';

export function registerSessionList(sdk: PluginSdk): void {
  visibleSessionOrder.set([]);
  if (sdk.context.get('kernel/secondaryWindow')) return;
  sdk.extensions.implement(workSessionsPlugin.leftSidebar['work-sessions'], SessionList);
  handOverLegacyPins(sdk);
}
