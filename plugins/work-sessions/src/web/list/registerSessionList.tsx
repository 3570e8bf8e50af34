import type { PluginSdk } from '@vorn/kernel';
import { handOverLegacyPins } from '../handOver';
import { createSessionSearchDialog } from '../search/sessionSearchDialog';
import { registerSessionListCommands } from './registerSessionListCommands';
import { SessionList } from './view/SessionList';
import { visibleSessionOrder } from './visibleSessionOrder';
import { workSessionsPlugin } from '../../contracts';

export function registerSessionList(sdk: PluginSdk): void {
  visibleSessionOrder.set([]);
  if (sdk.context.get('kernel/secondaryWindow')) return;
  const search = createSessionSearchDialog((error) => sdk.logger.error('The search could not be shown', error));
  registerSessionListCommands(sdk, search);
  sdk.extensions.implement(workSessionsPlugin.leftSidebar['work-sessions'], () => <SessionList search={search} />);
  handOverLegacyPins(sdk);
}
