/*
 * Draws the rows of buttons under a prompt and under a reply, and the picker that steps through
 * the branches of a message. The bars share one look and two ways of hiding: a quiet bar comes
 * back on hover or focus, a hidden one on focus alone. Which of these applies follows from the
 * message and the thread around the bar, and the buttons take their message from that same
 * context.
 */
import { BranchPickerPrimitive, useAui, useAuiState } from '@assistant-ui/react';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
  mergeClasses,
  type PartProps,
} from '@vorn/ui';
import { ChevronLeft, ChevronRight, Download, Ellipsis } from 'lucide-react';
import { TooltipIconButton } from '../common/TooltipIconButton';
import { BookmarkButton } from '../saved/BookmarkButton';
import { ReadReplyButton } from '../reading/ReadReplyButton';
import {
  CopyMessageButton,
  EditMessageButton,
  ForkFromHereButton,
  RevertToHereButton,
  useHasCopyText,
} from './messageButtons';
import { isUnsentMessageId, messageCopyText } from '../runtime/messages/messageContent';

const barClass =
  'flex items-center gap-0.5 text-muted-foreground transition-opacity duration-200 [&_button:not(:hover)]:text-muted-foreground';
/**
 * Opacity keeps the bar's room in the layout, so nothing moves when it appears. Focus inside
 * brings it back for people who use the keyboard.
 */
const hiddenClass = 'pointer-events-none opacity-0 focus-within:pointer-events-auto focus-within:opacity-100';
/** Shown while the pointer is over the message. */
const quietClass = `${hiddenClass} group-hover/message:pointer-events-auto group-hover/message:opacity-100`;

export function UserActionBar() {
  const isUnsent = useAuiState(({ message }) => isUnsentMessageId(message.id));
  // With three prompts in a resting thread, the bar of the third stays visible if no reply follows
  // it, and the others wait for the pointer.
  const isShown = useAuiState(({ thread, message }) => message.isLast && !thread.isRunning);
  if (isUnsent) return null;
  return (
    <div className={mergeClasses(barClass, !isShown && quietClass)}>
      <CopyMessageButton />
      <EditMessageButton />
      <RevertToHereButton />
      <ForkFromHereButton />
    </div>
  );
}

/**
 * The browser may still be reading the blob after click() returns, so the URL has to outlive the
 * click. Until it is revoked, it keeps the blob in memory.
 */
const OBJECT_URL_LIFETIME_MS = 40_000;

/**
 * Saves the text through a temporary link that is never put into the page. Empty text makes no
 * file, and the time in the name keeps exports made at different milliseconds apart.
 */
function downloadMarkdown(text: string): void {
  if (text === '') return;
  const url = URL.createObjectURL(new Blob([text], { type: 'text/markdown' }));
  const link = document.createElement('a');
  Object.assign(link, { href: url, download: `message-${Date.now()}.md` });
  link.click();
  setTimeout(() => URL.revokeObjectURL(url), OBJECT_URL_LIFETIME_MS);
}

export function AssistantActionBar({ isWorking }: { isWorking: boolean }) {
  const aui = useAui();
  const isLast = useAuiState(({ message }) => message.isLast);
  // A running thread removes the bar under older replies too, not just under the one being
  // written.
  const isRunning = useAuiState(({ thread, message }) => thread.isRunning || message.status?.type === 'running');
  const hasText = useHasCopyText();
  if (isRunning) return null;
  // isWorking comes first, so hovering does not reveal the bar then. Otherwise an older reply gets
  // the quiet class, and the last one gets false and stays visible.
  const visibility = isWorking ? hiddenClass : !isLast && quietClass;
  return (
    <div aria-hidden={isWorking} className={mergeClasses(barClass, '-ml-1.25', visibility)}>
      <CopyMessageButton />
      <BookmarkButton />
      <ReadReplyButton />
      <DropdownMenu>
        <DropdownMenuTrigger
          render={
            <TooltipIconButton tooltip="More">
              <Ellipsis />
            </TooltipIconButton>
          }
        />
        <DropdownMenuContent align="start" sideOffset={8}>
          <DropdownMenuItem
            disabled={!hasText}
            onClick={() => downloadMarkdown(messageCopyText(aui.message().getState()))}
          >
            <Download />
            Export as Markdown
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  );
}

/**
 * Draws nothing while there is a single branch. The caller's className is merged with the own
 * classes, while its other props are spread last and win.
 */
export const MessageBranchPicker = ({ className, ...props }: PartProps<'div'>) => (
  <BranchPickerPrimitive.Root
    hideWhenSingleBranch
    className={mergeClasses('flex items-center text-xs text-muted-foreground tabular-nums', className)}
    {...props}
  >
    <BranchPickerPrimitive.Previous asChild>
      <TooltipIconButton tooltip="Previous">
        <ChevronLeft />
      </TooltipIconButton>
    </BranchPickerPrimitive.Previous>
    <BranchPickerPrimitive.Number /> / <BranchPickerPrimitive.Count />
    <BranchPickerPrimitive.Next asChild>
      <TooltipIconButton tooltip="Next">
        <ChevronRight />
      </TooltipIconButton>
    </BranchPickerPrimitive.Next>
  </BranchPickerPrimitive.Root>
);
