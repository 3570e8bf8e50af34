/*
 * Shows the waiting prompts as a list that can be folded, paused and reordered, and nothing while
 * the queue is empty. The order belongs to the queue: a drag works on its own list of ids, which
 * is handed to the queue controls when the drag ends. A move by keyboard is handed over at once
 * and announced to screen readers. Whether the list is folded is remembered by chat outside the
 * components, as the shelf goes away with an empty queue.
 */
import { useAuiState } from '@assistant-ui/react';
import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';
import { Reorder } from 'motion/react';
import { Pause, Play } from 'lucide-react';
import { useEffect, useState } from 'react';
import { usePlanRefinement } from '../../parts/plans/usePlanApproval';
import type { QueueItem } from '../../runtime/queue/createQueueAdapter';
import { type QueueControls, useQueueControls } from '../../runtime/thread/sessionExtras';
import { ComposerPanelHeader, ComposerShelf } from '../ComposerShelf';
import { useComposerPlace } from '../../common/composerContext';
import { TooltipIconButton } from '../../common/TooltipIconButton';
import { QueuedMessageRow } from './QueuedMessageRow';
import { mergeDragOrder, moveQueueItem } from './queueOrder';

/**
 * Ties `aria-controls` of the header to the list that it folds.
 */
const LIST_ID = 'vorn-composer-queue-items';

function QueuePauseButton({ controls }: { controls: QueueControls }) {
  const { paused, pause, resume } = controls;
  const label = paused ? 'Resume queue' : 'Pause queue';
  return (
    <TooltipIconButton
      tooltip={label}
      aria-label={label}
      data-qa-id="vorn-composer-queue-pause"
      className="text-muted-foreground hover:text-foreground"
      onClick={paused ? resume : pause}
    >
      {paused ? <Play /> : <Pause />}
    </TooltipIconButton>
  );
}

/** The chats whose queue is folded. A question of the agent, or another tab, may stand in its place for a while. */
const foldedQueues = new PaneMemory<true | undefined>(100);

/** The prompts that wait until the agent is done with the present one. */
export function MessageQueuePanel() {
  const items = useAuiState(({ composer }) => composer.queue as readonly QueueItem[]);
  const { chatId } = useComposerPlace();
  const isEmpty = items.length === 0;
  // An emptied queue forgets that it was folded, so the next prompts to wait are seen.
  useEffect(() => {
    if (isEmpty) foldedQueues.keep(chatId ?? '', undefined);
  }, [isEmpty, chatId]);
  // A chat without an id uses the same substitute key here as in the effect above, so that what is
  // kept can be found.
  return isEmpty ? null : <QueueShelf items={items} chatId={chatId ?? ''} />;
}

function QueueShelf({ items, chatId }: { items: readonly QueueItem[]; chatId: string }) {
  const controls = useQueueControls();
  const isComposerEmpty = useAuiState(({ composer }) => composer.isEmpty);
  const { canRefine } = usePlanRefinement();
  // Read once, when the shelf mounts; from then on `toggle` writes both the state and the memory.
  const [isCollapsed, setCollapsed] = useState(() => foldedQueues.recall(chatId) ?? false);
  // The ids in the order of a drag that goes on, and undefined at all other times.
  const [dragged, setDragged] = useState<string[]>();
  const [announcement, setAnnouncement] = useState('');

  const ids = items.map(({ id }) => id);
  // Prompts may come or go during a drag, so the dragged order is merged with the present ids and
  // not used as it is.
  const shown = dragged ? mergeDragOrder(dragged, ids) : ids;
  // A single prompt has nothing to move past. An edit of any prompt in the queue takes the grip
  // from all rows.
  const canReorder = controls !== undefined && items.length > 1 && controls.editingId === undefined;

  const toggle = () => {
    // Only a fold is stored. Unfolded is undefined, the same as for a chat that was never folded,
    // and `recall` then falls back to false.
    foldedQueues.keep(chatId, isCollapsed ? undefined : true);
    setCollapsed(!isCollapsed);
  };
  const endDrag = () => {
    // Merged once more with the ids of this moment, so the queue gets an order that fits what it
    // holds at the drop. After that the list shows the queue's own order again.
    if (dragged) controls?.reorder(mergeDragOrder(dragged, ids));
    setDragged(undefined);
  };
  const move = (id: string, step: -1 | 1) => {
    // Where `moveQueueItem` gives no order, nothing is sent and nothing is announced.
    const order = moveQueueItem(ids, id, step);
    if (!order) return;
    controls?.reorder(order);
    // Positions are spoken from 1: an id at index 0 of three gives "Moved to position 1 of 3".
    setAnnouncement(`Moved to position ${order.indexOf(id) + 1} of ${order.length}`);
  };

  return (
    <ComposerShelf data-qa-id="vorn-composer-queue">
      <ComposerPanelHeader
        collapsed={isCollapsed}
        aria-controls={LIST_ID}
        data-qa-id="vorn-composer-queue-toggle"
        onClick={toggle}
        actions={controls && <QueuePauseButton controls={controls} />}
      >
        {items.length} queued
        {controls?.paused && <span data-qa-id="vorn-composer-queue-paused"> · Paused</span>}
        {controls?.editingId !== undefined && <span data-qa-id="vorn-composer-queue-editing"> · Editing</span>}
      </ComposerPanelHeader>
      {!isCollapsed && (
        <Reorder.Group
          as="ul"
          axis="y"
          layoutScroll
          values={shown}
          onReorder={setDragged}
          id={LIST_ID}
          role="list"
          aria-label="Queued messages"
          className="max-h-36 overflow-y-auto"
        >
          {shown.map((id) => {
            // The place in the queue, not in the dragged order, so the hint for the send key stays
            // with the first prompt of the queue while rows change places. An id that is gone
            // gives -1 and so no item, and its row is left out.
            const index = ids.indexOf(id);
            const item = items[index];
            return (
              item && (
                <QueuedMessageRow
                  key={id}
                  item={item}
                  controls={controls}
                  showEnterHint={index === 0 && isComposerEmpty && !canRefine}
                  canReorder={canReorder}
                  glides={dragged !== undefined}
                  onDragStart={() => setDragged(ids)}
                  onDragEnd={endDrag}
                  onMove={(step) => move(id, step)}
                />
              )
            );
          })}
        </Reorder.Group>
      )}
      <span aria-live="polite" data-qa-id="vorn-composer-queue-announcer" className="sr-only">
        {announcement}
      </span>
    </ComposerShelf>
  );
}
