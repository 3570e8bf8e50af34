import type { PluginSdk } from '@vorn/kernel';
import { handOverLegacyPins } from '../handOver';
import type { SessionSearchDialog } from '../search/sessionSearchDialog';
import { registerSessionListCommands } from './registerSessionListCommands';
import { SessionList } from './view/SessionList';
import { visibleSessionOrder } from './visibleSessionOrder';
import { workSessionsPlugin } from '../../contracts';

export function registerSessionList(sdk: PluginSdk, search: SessionSearchDialog): void {
  visibleSessionOrder.set([]);
  registerSessionListCommands(sdk, search);
  sdk.extensions.implement(workSessionsPlugin.leftSidebar['work-sessions'], () => <SessionList search={search} />);
  handOverLegacyPins(sdk);
}
