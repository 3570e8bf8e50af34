import { ComposerPrimitive } from '@assistant-ui/react';
import { mergeClasses } from '@vorn/ui';
import { type KeyboardEvent } from 'react';
import { useChatAgentSelection } from '../selection/agentSelection';
import { chatAgentModes, cycleAgent } from '../selection/agents';
import { usePlanRefinement } from '../parts/plans/usePlanApproval';
import { ComposerAttachments } from './ComposerAttachments';
import { useComposerPlace } from './composerContext';
import { ComposerFrame } from './ComposerFrame';
import { ComposerInput } from './ComposerInput';
import { ComposerToolbar } from './ComposerToolbar';
import { MessageQueuePanel } from './queue/MessageQueuePanel';
import { useFirstPrompt } from './useFirstPrompt';

const hasModifier = ({ altKey, ctrlKey, metaKey }: KeyboardEvent) => altKey || ctrlKey || metaKey;

/** Shift+Tab goes through the agents. */
function useAgentKey(): (event: KeyboardEvent) => void {
  const { agent, setAgent, catalog = chatAgentModes, isCatalogError } = useChatAgentSelection();
  return (event) => {
    if (event.key !== 'Tab' || !event.shiftKey || hasModifier(event)) return;
    if (isCatalogError || event.nativeEvent.isComposing) return;
    event.preventDefault();
    const next = cycleAgent(catalog, agent);
    if (next !== agent) setAgent(next);
  };
}

/** The composer of a chat with the panels above it. */
export function ComposerShell() {
  const isNewSession = useComposerPlace().workSessionId === null;
  const onAgentKey = useAgentKey();
  const firstPrompt = useFirstPrompt();
  const { canRefine, refine } = usePlanRefinement();

  return (
    <ComposerPrimitive.Root
      onSubmit={(event) => {
        if (!canRefine) return;
        event.preventDefault();
        refine();
      }}
    >
      <MessageQueuePanel />
      <ComposerPrimitive.AttachmentDropzone asChild>
        <ComposerFrame
          className={mergeClasses(
            'data-dragging:outline data-dragging:outline-dashed data-dragging:-outline-offset-1 data-dragging:outline-ring',
            isNewSession && 'bg-composer-draft shadow-md inset-ring-border',
          )}
        >
          <ComposerAttachments />
          <div onKeyDown={onAgentKey}>
            <ComposerInput
              {...(canRefine && { onSubmit: refine })}
              {...(isNewSession && { sent: firstPrompt, className: '[&_.aui-lexical-input]:min-h-19' })}
            />
          </div>
          <ComposerToolbar />
        </ComposerFrame>
      </ComposerPrimitive.AttachmentDropzone>
    </ComposerPrimitive.Root>
  );
}
