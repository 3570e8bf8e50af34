/*
 * Lays out the form in which a prompt is written: notes and queued messages on top, then a frame
 * that takes dropped files and holds the attachments, the input and the toolbar. Enter and the
 * toolbar's buttons both go through `submitCommand` first, so a command is handled alike from
 * either. While a plan can be refined, submitting the form changes the plan and sends no message.
 */
import { ComposerPrimitive } from '@assistant-ui/react';
import { mergeClasses } from '@vorn/ui';
import { useRef } from 'react';
import { usePlanRefinement } from '../parts/plans/usePlanApproval';
import { useAskAgain } from './commands/useChatCommands';
import { useCommandSubmit } from './commands/useRunCommand';
import { AgentKey } from './AgentKey';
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

/** The composer of a chat with the panels above it. */
export const ComposerShell = () => (
  <ComposerDirectives>
    <ComposerForm />
  </ComposerDirectives>
);

/**
 * Stands apart from `ComposerShell` because `useComposerDirectives` has to run beneath the
 * `ComposerDirectives` that wraps it.
 */
function ComposerForm() {
  const isNewSession = useComposerPlace().workSessionId === null;
  const firstPrompt = useFirstPrompt();
  const { canRefine, refine } = usePlanRefinement();
  // The toolbar takes a true answer as the end of the matter, and sends or refines only after a
  // false one.
  const submitCommand = useCommandSubmit(useComposerDirectives().commands);
  const askAgain = useAskAgain();
  // Shared by the resize hook and the input; it is null until the input has mounted.
  const field = useRef<HTMLDivElement>(null);
  const resize = useComposerResize(field, !isNewSession);

  return (
    <ComposerPrimitive.Root
      onSubmit={(event) => {
        // Leaves the event untouched, so that the form's own handler sends the message.
        if (!canRefine) return;
        // Keeps the form from sending too; otherwise the same words would both refine the plan and
        // go out as a message.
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
          <AgentKey>
            <ComposerInput
              ref={field}
              onEnter={() => submitCommand({ fromEnter: true })}
              {...(resize.inputStyle && { style: resize.inputStyle })}
              {...(canRefine && { onSubmit: refine })}
              {...(isNewSession && { sent: firstPrompt, className: '[&_.aui-lexical-input]:min-h-19' })}
            />
          </AgentKey>
          <SlashCommandTrigger />
          <MentionTriggers />
          <ComposerToolbar onSend={() => submitCommand({ fromEnter: false })} />
        </ComposerFrame>
      </ComposerPrimitive.AttachmentDropzone>
    </ComposerPrimitive.Root>
  );
}
