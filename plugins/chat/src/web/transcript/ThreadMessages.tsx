import { useContributions } from '@vorn/kernel/react';
import { toolRendererPoint } from '@vorn/plugin-chat/contracts';
import { ThreadErrorRow } from '../actions/MessageErrors';
import { CollapsibleMemoryProvider } from '../parts/activity-view/collapsibleMemory';
import { setToolRenderers } from '../parts/tools/toolTraits';
import { HistoryStatus, OlderHistoryStatus } from './HistoryStatus';
import { WindowedMessageList } from './windowing/WindowedMessageList';

/** The transcript itself, for the views around it. */
export function ThreadMessages() {
  const renderers = useContributions(toolRendererPoint);
  setToolRenderers(renderers);
  return (
    <CollapsibleMemoryProvider>
      <HistoryStatus />
      <OlderHistoryStatus />
      <WindowedMessageList />
      <ThreadErrorRow />
    </CollapsibleMemoryProvider>
  );
}
