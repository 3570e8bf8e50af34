import { ComposerPrimitive } from '@assistant-ui/react';
import { mergeClasses } from '@vorn/ui';
import { type KeyboardEvent, useRef, useState } from 'react';
import { useChatAgentSelection } from '../selection/agentSelection';
import { chatAgentModes, cycleAgent } from '../selection/agents';
import { usePlanRefinement } from '../parts/plans/usePlanApproval';
import { useAskAgain } from './commands/useChatCommands';
import { useCommandSubmit } from './commands/useRunCommand';
import { ComposerAttachments } from './ComposerAttachments';
import { useComposerPlace } from '../common/composerContext';
import { ComposerFrame } from './ComposerFrame';
import { ComposerInput } from './ComposerInput';
import { ComposerResizeHandle } from './ComposerResizeHandle';
import { ComposerToolbar } from './ComposerToolbar';
import { MessageQueuePanel } from './queue/MessageQueuePanel';
import { ReplacedAgentNote, ReplacedModelNote } from './shelves/replacedNotes';
import { ComposerDirectives, useComposerDirectives } from './triggers/ComposerDirectives';
import { MentionTriggers } from './triggers/MentionTriggers';
import { SlashCommandTrigger } from './triggers/SlashCommandTrigger';
import { useComposerResize } from './useComposerResize';
import { useFirstPrompt } from './useFirstPrompt';

const hasModifier = ({ altKey, ctrlKey, metaKey }: KeyboardEvent) => altKey || ctrlKey || metaKey;

/** Shift+Tab goes through the agents. `chosenByKey` is the name of the one that it came to. */
function useAgentKey() {
  const { agent, setAgent, catalog = chatAgentModes, isCatalogError } = useChatAgentSelection();
  const [chosenByKey, setChosenByKey] = useState('');
  const onAgentKey = (event: KeyboardEvent) => {
    if (event.key !== 'Tab' || !event.shiftKey || hasModifier(event)) return;
    if (isCatalogError || event.nativeEvent.isComposing) return;
    event.preventDefault();
    const next = cycleAgent(catalog, agent);
    if (next === agent) return;
    setAgent(next);
    setChosenByKey(catalog.find(({ name }) => name === next)?.displayName ?? next);
  };
  return { onAgentKey, chosenByKey };
}

/** The composer of a chat with the panels above it. */
export const ComposerShell = () => (
  <ComposerDirectives>
    <ComposerForm />
  </ComposerDirectives>
);

function ComposerForm() {
  const isNewSession = useComposerPlace().workSessionId === null;
  const { onAgentKey, chosenByKey } = useAgentKey();
  const firstPrompt = useFirstPrompt();
  const { canRefine, refine } = usePlanRefinement();
  const submitCommand = useCommandSubmit(useComposerDirectives().commands);
  const askAgain = useAskAgain();
  const field = useRef<HTMLDivElement>(null);
  const resize = useComposerResize(field, !isNewSession);

  return (
    <ComposerPrimitive.Root
      onSubmit={(event) => {
        if (!canRefine) return;
        event.preventDefault();
        refine();
      }}
    >
      <ReplacedAgentNote />
      <ReplacedModelNote />
      <MessageQueuePanel />
      <ComposerPrimitive.AttachmentDropzone asChild>
        <ComposerFrame
          onFocus={askAgain}
          className={mergeClasses(
            'relative data-dragging:outline data-dragging:outline-dashed data-dragging:-outline-offset-1 data-dragging:outline-ring',
            isNewSession && 'bg-composer-draft shadow-md inset-ring-border',
          )}
        >
          {resize.canResize && <ComposerResizeHandle {...resize} />}
          <ComposerAttachments />
          <div onKeyDown={onAgentKey}>
            <ComposerInput
              ref={field}
              onEnter={() => submitCommand({ fromEnter: true })}
              {...(resize.inputStyle && { style: resize.inputStyle })}
              {...(canRefine && { onSubmit: refine })}
              {...(isNewSession && { sent: firstPrompt, className: '[&_.aui-lexical-input]:min-h-19' })}
            />
          </div>
          <span aria-live="polite" className="sr-only">
            {chosenByKey}
          </span>
          <SlashCommandTrigger />
          <MentionTriggers />
          <ComposerToolbar onSend={() => submitCommand({ fromEnter: false })} />
        </ComposerFrame>
      </ComposerPrimitive.AttachmentDropzone>
    </ComposerPrimitive.Root>
  );
}
