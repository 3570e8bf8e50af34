/*
 * Draws a message with the user role, either as a prompt bubble or as a mark where a summary was
 * requested. The record in the message's metadata decides which, and it is checked step by step
 * because its shape is unknown. The prompt's words go through `PromptText`, inside a bubble that
 * sets white space and direction for its direct children.
 */
import { isRecord } from '@vorn/kernel';
import { MessagePrimitive, useAuiState } from '@assistant-ui/react';
import { mergeClasses } from '@vorn/ui';
import { MessageBranchPicker, UserActionBar } from '../actions/actionBars';
import { useIsAfterPendingEdit } from '../actions/PendingEdit';
import { MessageRoot } from '../common/MessageRoot';
import { DataPartBadge } from '../parts/tools/DataPartBadge';
import { MessageAttachments } from '../parts/attachments/MessageAttachments';
import { PromptText } from './PromptText';

/** The agent was asked for a summary here, by nobody's words. The summary itself comes next. */
const isCompaction = (record: unknown): boolean =>
  isRecord(record) &&
  Array.isArray(record.parts) &&
  record.parts.some((part: unknown) => isRecord(part) && part.type === 'compaction');

export function UserMessage() {
  const isSummaryRequest = useAuiState(({ message }) => isCompaction(message.metadata.custom.vazureza));
  // Two components, so that the hook for a pending edit runs only for real prompts.
  return isSummaryRequest ? <CompactionMark /> : <Prompt />;
}

const CompactionMark = () => (
  <MessageRoot data-slot="aui_user-message-root" className="flex justify-center">
    <DataPartBadge name="vazureza-compaction" data={undefined} />
  </MessageRoot>
);

/**
 * Kept outside the component, so each render passes the same object.
 */
const PARTS = { Text: PromptText };

function Prompt() {
  const isGoing = useIsAfterPendingEdit();
  // The first column keeps a gap on the left of the smaller of 72px and 15% of the container: 60px
  // at 400px wide, 72px at 800px. The bottom padding holds the room in which the absolutely placed
  // action bar lies.
  return (
    <MessageRoot
      data-slot="aui_user-message-root"
      data-role="user"
      className={mergeClasses(
        'grid auto-rows-auto grid-cols-[minmax(min(72px,15cqw),1fr)_auto]',
        isGoing && 'pointer-events-none opacity-50',
      )}
    >
      <MessageAttachments />
      <div className="relative col-start-2 max-w-full min-w-0 justify-self-end pb-7">
        {/* The chat kit's own view of a text would drop indentation. Each line has its own direction, as while it was written. */}
        <div className="rounded-xl bg-pane-raised px-3.5 py-2 wrap-break-word *:whitespace-pre-wrap! *:[unicode-bidi:plaintext] empty:hidden">
          <MessagePrimitive.Parts components={PARTS} />
        </div>
        <div className="absolute right-0 bottom-0.5">
          <UserActionBar />
        </div>
      </div>
      <MessageBranchPicker data-slot="aui_user-branch-picker" className="col-span-full justify-end" />
    </MessageRoot>
  );
}
