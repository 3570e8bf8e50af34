import { useContributions } from '@vorn/kernel/react';
import { toolRendererPoint } from '@vorn/plugin-chat/contracts';
import { toolPermissionName, toolPoint } from '@vorn/plugin-core/contracts';
import { ThreadErrorRow } from '../actions/MessageErrors';
import { setToolTitles } from '../parts/activity/labels';
import { CollapsibleMemoryProvider } from '../parts/activity-view/collapsibleMemory';
import { setToolRenderers } from '../parts/tools/toolTraits';
import { HistoryStatus, OlderHistoryStatus } from './HistoryStatus';
import { WindowedMessageList } from './windowing/WindowedMessageList';

/** The transcript itself, for the views around it. */
export function ThreadMessages() {
  const renderers = useContributions(toolRendererPoint);
  const tools = useContributions(toolPoint);
  setToolRenderers(renderers);
  setToolTitles(new Map(tools.map(({ key, metadata }) => [toolPermissionName(key), metadata.title])));
  return (
    <CollapsibleMemoryProvider>
      <HistoryStatus />
      <OlderHistoryStatus />
      <WindowedMessageList />
      <ThreadErrorRow />
    </CollapsibleMemoryProvider>
  );
}
