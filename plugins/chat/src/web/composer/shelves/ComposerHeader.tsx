/*
 * Shows a shelf above the composer while the session's record names a reverted message. The outer
 * component decides whether there is anything to show; the list below it derives its rows from the
 * session's message order and messages, and its total from the record's summary. The header button
 * and the buttons of the rows share one `restore` function and one disabled state, so a restore
 * under way blocks them all.
 */
import { useAuiState } from '@assistant-ui/react';
import {
  Button,
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
  focusRing,
  mergeClasses,
  Spinner,
} from '@vorn/ui';
import { ChevronDown, Undo2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { isUnsentMessageId } from '../../runtime/messages/messageContent';
import type { DiffStats } from '../../parts/tools/fileChanges';
import { useSessionExtrasValue, useSessionRecord, useSessionState } from '../../runtime/thread/sessionExtras';
import { ComposerShelf } from '../ComposerShelf';
import { hasToolsFrom, type RevertedMessageRow as Row, revertedMessageRows, sumOfChanges } from './revertedMessages';
import { useRestoreMessages } from './useRestoreMessages';
import { useRevertWarning } from './useRevertWarning';

/** Above the composer, while messages are taken back: which they are, and the way to have them again. */
export function ComposerHeader() {
  // Set only while a revert stands; an absent record or revert gives undefined, which hides the
  // shelf.
  const revertedId = useSessionRecord()?.revert?.messageID;
  const isEditing = useSessionExtrasValue((extras) => extras.isEditing);
  // Once the person goes on from there, what was taken back is gone.
  const isOver = useAuiState(({ thread }) =>
    isUnsentMessageId(thread.messages.findLast(({ role }) => role === 'user')?.id ?? ''),
  );
  // The key remounts the list when the revert moves to another message, so the list starts closed
  // again and keeps no local state of the previous revert.
  return revertedId === undefined || isEditing || isOver ? null : (
    <div data-slot="aui_composer-header" data-qa-id="vorn-composer-header">
      <RevertedMessagesList key={revertedId} revertedId={revertedId} />
    </div>
  );
}

/**
 * Turns one revert into a summary line with an undo button, and a collapsible list with a row for
 * each reverted message.
 */
function RevertedMessagesList({ revertedId }: { revertedId: string }) {
  // Order and messages are selected apart, so that the memos below compare each by reference. One
  // object built from both on each render would make them compute anew every time.
  const messageOrder = useSessionState((state) => state.messageOrder);
  const messagesById = useSessionState((state) => state.messagesById);
  // The total comes from the diffs in the session's summary, not from adding up the rows, so it
  // can be missing while rows have changes of their own.
  const changes = sumOfChanges(useSessionRecord()?.summary?.diffs);
  const rows = useMemo(
    () => revertedMessageRows({ messageOrder, messagesById }, revertedId),
    [messageOrder, messagesById, revertedId],
  );
  // Worked out apart from the rows, because a row carries only text and changes to show and says
  // nothing about tools.
  const ranTools = useMemo(
    () => hasToolsFrom({ messageOrder, messagesById }, revertedId),
    [messageOrder, messagesById, revertedId],
  );
  // One row with changes is enough for `hasChanges`. The hook is called on each render, also when
  // there are no rows.
  useRevertWarning({ ranTools, hasChanges: rows.some((row) => row.changes !== undefined) });
  // While a reply is running, neither the undo button nor a row can restore.
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  // Called without an id by the undo button, and with the id of its message by a row.
  const { isRestoring, restore } = useRestoreMessages();
  const [isOpen, setOpen] = useState(false);

  // Shared by both forms of the header: inside the toggle when there are rows, or as plain text
  // when there are none. One row reads "1 message reverted", three read "3 messages reverted", and
  // none reads "0 messages reverted" with nothing to open but the undo button still there.
  const summary = (
    <>
      <span className="truncate">{rows.length === 1 ? '1 message reverted' : `${rows.length} messages reverted`}</span>
      {changes && <RevertedChanges {...changes} />}
    </>
  );
  return (
    <ComposerShelf>
      <Collapsible open={isOpen} onOpenChange={setOpen}>
        <div className="flex h-8 items-center gap-1.5 pr-1 pl-[11px]">
          {rows.length > 0 ? (
            <CollapsibleTrigger
              data-qa-id="vorn-revert-messages-toggle"
              className={mergeClasses('-ml-1 flex min-w-0 flex-1 items-center gap-1.5 rounded-sm px-1', focusRing)}
            >
              <ChevronDown
                data-slot="revert-messages-chevron"
                className={mergeClasses(
                  'size-3.5 flex-none transition-transform duration-150',
                  !isOpen && '-rotate-90',
                )}
              />
              {summary}
            </CollapsibleTrigger>
          ) : (
            <div className="flex min-w-0 flex-1 items-center gap-1.5">{summary}</div>
          )}
          <Button
            variant="ghost"
            size="xs"
            data-qa-id="vorn-revert-undo-button"
            disabled={isRunning || isRestoring}
            className="text-muted-foreground"
            onClick={() => void restore()}
          >
            {isRestoring ? <Spinner /> : <Undo2 />}
            Undo revert
          </Button>
        </div>
        <CollapsibleContent>
          <div
            role="list"
            aria-label="Reverted messages"
            data-qa-id="vorn-revert-messages-list"
            className="max-h-36 overflow-y-auto"
          >
            {rows.map((row) => (
              <RevertedMessageRow
                key={row.id}
                {...row}
                isDisabled={isRunning || isRestoring}
                onRestore={() => void restore(row.id)}
              />
            ))}
          </div>
        </CollapsibleContent>
      </Collapsible>
    </ComposerShelf>
  );
}

/**
 * Counts of 12 and 3 read "+12" and "−3"; a zero is shown too. Digits of equal width keep the
 * figures aligned.
 */
const RevertedChanges = ({ added, removed }: DiffStats) => (
  <span className="flex flex-none gap-1.5 font-mono text-xs tabular-nums">
    <span className="text-success">+{added}</span>
    <span className="text-destructive">−{removed}</span>
  </span>
);

/**
 * Adds to the row's data what only the list knows: whether restoring is possible now, and what to
 * do for this message.
 */
interface RevertedMessageRowProps extends Row {
  isDisabled: boolean;
  onRestore: () => void;
}

/**
 * A message without text still gets a row, as "(no text)", so that it can be restored to.
 * Undefined `changes` reads "No changes".
 */
const RevertedMessageRow = ({ text, changes, isDisabled, onRestore }: RevertedMessageRowProps) => (
  <div
    role="listitem"
    data-qa-id="vorn-revert-message-row"
    className="flex h-8 items-center gap-2 border-t border-hairline pr-1 pl-3"
  >
    <span className="min-w-0 flex-1 truncate">{text || '(no text)'}</span>
    {changes ? (
      <RevertedChanges {...changes} />
    ) : (
      <span className="flex-none text-xs text-muted-foreground">No changes</span>
    )}
    <Button
      variant="ghost"
      size="xs"
      data-qa-id="vorn-revert-row-restore-button"
      disabled={isDisabled}
      className="text-muted-foreground"
      onClick={onRestore}
    >
      Restore to here
    </Button>
  </div>
);
