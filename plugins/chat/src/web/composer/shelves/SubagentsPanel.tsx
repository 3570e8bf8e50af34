/*
 * Shows a shelf with the number of active subagents, and leads to one of them on a press. The
 * panel picks the first active one from the shared activity; the shelf finds the message with its
 * tool call, scrolls there and then asks for the call itself to be revealed.
 */
import { useAui } from '@assistant-ui/react';
import { focusRing, mergeClasses, Spinner } from '@vorn/ui';
import { ArrowUpRight } from 'lucide-react';
import { messageElement } from '../../common/replyBlocks';
import { isSubagentActive } from '../../parts/subagents/subagentActivity';
import { useSubagentActivity } from '../../parts/subagents/SubagentActivityProvider';
import { revealRequest } from '../../parts/subagents/toolCallReveal';
import { ComposerShelf } from '../ComposerShelf';

/** Leads to the subagents that are at work, however far the reader is from them. */
export function SubagentsPanel({ viewport }: { viewport: HTMLElement | null }) {
  const { activities } = useSubagentActivity();
  const active = activities.filter(({ status }) => isSubagentActive(status));
  // Undefined when none is active, and then the shelf is gone. With three active, the count is 3
  // but the press leads to the first.
  const [first] = active;
  return first ? <SubagentsShelf toolCallId={first.toolCallId} count={active.length} viewport={viewport} /> : null;
}

interface SubagentsShelfProps {
  toolCallId: string;
  count: number;
  viewport: HTMLElement | null;
}

function SubagentsShelf({ toolCallId, count, viewport }: SubagentsShelfProps) {
  const aui = useAui();
  // Used for the visible text and the accessible name, so both give the same count.
  const running = `${count} Running`;
  const show = () => {
    // Read at the time of the press, so the shelf needn't render again with each change of the
    // thread.
    const { messages } = aui.thread().getState();
    const message = messages.findLast(({ content }) =>
      content.some((part) => part.type === 'tool-call' && part.toolCallId === toolCallId),
    );
    // Far from the view its row does not exist yet.
    if (viewport && message) messageElement(viewport, message.id)?.scrollIntoView({ block: 'center' });
    // Set even when there is no viewport or no message was found; only the scrolling is skipped
    // then.
    revealRequest.set({ toolCallId });
  };
  return (
    <ComposerShelf data-qa-id="vorn-composer-subagents">
      <button
        type="button"
        aria-label={`Show subagents in chat: ${running}`}
        data-qa-id="vorn-composer-subagents-jump"
        className={mergeClasses(
          'flex h-8 w-full items-center gap-1.5 rounded-[12px] border border-transparent pr-2 pl-[11px] ring-inset hover:bg-state-hover',
          focusRing,
        )}
        onClick={show}
      >
        Subagents
        <span className="text-muted-foreground">·</span>
        <Spinner aria-hidden className="size-3.5" />
        {running}
        <ArrowUpRight className="ml-auto size-3.5 text-muted-foreground" />
      </button>
    </ComposerShelf>
  );
}
