import type { PluginSdk } from '@vorn/kernel';
import { leftSidebarPoint } from '@vorn/plugin-shell/contracts';
import { handOverLegacyPins } from '../handOver';
import { SessionList } from './view/SessionList';
import { visibleSessionOrder } from './visibleSessionOrder';

export function registerSessionList(sdk: PluginSdk): void {
  visibleSessionOrder.set([]);
  if (sdk.context.get('kernel/secondaryWindow')) return;
  sdk.extensions.implement(leftSidebarPoint, 'work-sessions', SessionList);
  handOverLegacyPins(sdk);
}
