/*
 * Stacks what a transcript shows: the notice about earlier messages, the windowed list, the notice
 * for a history not yet there, and the thread's error. The list goes through `Later`, which is
 * told when the history is known and when not to wait for it.
 */
import { useAuiState } from '@assistant-ui/react';
import { useContributions } from '@vorn/kernel/react';
import { toolRendererPoint } from '@vorn/plugin-chat/contracts';
import { toolPermissionName, toolPoint } from '@vorn/plugin-core/contracts';
import { Later, UnseenContext } from '@vorn/ui';
import { useContext } from 'react';
import { ThreadErrorRow } from '../actions/MessageErrors';
import { setToolTitles } from '../parts/activity/labels';
import { CollapsibleMemoryProvider } from '../parts/activity-view/collapsibleMemory';
import { setToolRenderers } from '../parts/tools/toolTraits';
import { useOptionalComposerPlace } from '../common/composerContext';
import { useIsHistoryKnown } from '../runtime/thread/sessionExtras';
import { HistoryStatus, OlderHistoryStatus } from './HistoryStatus';
import { WindowedMessageList } from './windowing/WindowedMessageList';

/** The transcript itself, for the views around it. */
export function ThreadMessages() {
  const renderers = useContributions(toolRendererPoint);
  const tools = useContributions(toolPoint);
  // Only an explicit null means a new chat. Without a composer place the chain gives undefined, so
  // a readonly transcript does not count as new.
  const isNew = useOptionalComposerPlace()?.chatId === null;
  const isUnseen = useContext(UnseenContext);
  // A session that has just been started shows its first prompt with its pane.
  const isBeginning = useAuiState(({ thread }) => [1, 2].includes(thread.messages.length)) && !isUnseen;
  const isKnown = useIsHistoryKnown();
  // Both setters run while rendering, not in an effect, so they are called before the rows below
  // render.
  setToolRenderers(renderers);
  setToolTitles(new Map(tools.map(({ key, metadata }) => [toolPermissionName(key), metadata.title])));
  return (
    <CollapsibleMemoryProvider>
      <OlderHistoryStatus />
      <Later isReady={isKnown} isAtOnce={isNew || isBeginning}>
        <WindowedMessageList />
      </Later>
      <HistoryStatus />
      <ThreadErrorRow />
    </CollapsibleMemoryProvider>
  );
}
