import { ThreadPrimitive, useAuiState } from '@assistant-ui/react';
import { useContributions } from '@vorn/kernel/react';
import { toolRendererPoint } from '@vorn/plugin-chat/contracts';
import { Button, mergeClasses, Spinner } from '@vorn/ui';
import { EditMessageComposer } from '../actions/EditMessageComposer';
import { ThreadErrorRow } from '../actions/MessageErrors';
import { CollapsibleMemoryProvider } from '../parts/activity-view/collapsibleMemory';
import { setToolRenderers } from '../parts/tools/toolTraits';
import { useOlderHistoryStatus, useSessionExtrasValue } from '../runtime/thread/sessionExtras';
import { AssistantMessage } from './AssistantMessage';
import { UserMessage } from './UserMessage';

function OlderHistoryStatus() {
  const status = useOlderHistoryStatus();
  const refresh = useSessionExtrasValue((extras) => extras.refresh);
  if (status === 'complete') return null;
  return (
    <div
      role="status"
      data-slot="older-history-status"
      className="flex items-center justify-center gap-2 text-xs text-muted-foreground"
    >
      {status === 'loading' ? (
        <>
          <Spinner className="size-3" />
          Loading earlier messages…
        </>
      ) : (
        <>
          Couldn&apos;t load earlier messages.
          <Button variant="link" className="text-xs" onClick={() => void refresh?.()}>
            Retry
          </Button>
        </>
      )}
    </div>
  );
}

function ThreadMessage() {
  const role = useAuiState(({ message }) => message.role);
  const isEditing = useAuiState(({ message }) => message.composer.isEditing);
  if (role !== 'user') return <AssistantMessage />;
  return isEditing ? <EditMessageComposer /> : <UserMessage />;
}

/** Messages out of sight are not laid out: a chat may have a thousand. The margin leaves room for focus rings. */
function Row() {
  // The buttons under a prompt stand in the gap to its answer.
  const isPrompt = useAuiState(({ message }) => message.role === 'user' && !message.composer.isEditing);
  return (
    <div
      className={mergeClasses(
        '[contain-intrinsic-size:auto_160px] [content-visibility:auto] [overflow-clip-margin:4px]',
        isPrompt && '-mb-4',
      )}
    >
      <ThreadMessage />
    </div>
  );
}

/** The transcript itself, for the views around it. */
export function ThreadMessages() {
  const renderers = useContributions(toolRendererPoint);
  setToolRenderers(renderers);
  return (
    <CollapsibleMemoryProvider>
      <OlderHistoryStatus />
      <ThreadPrimitive.Messages>{Row}</ThreadPrimitive.Messages>
      <ThreadErrorRow />
    </CollapsibleMemoryProvider>
  );
}
