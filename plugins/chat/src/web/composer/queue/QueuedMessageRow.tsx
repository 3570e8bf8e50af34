/*
 * Draws one waiting prompt as a row that can be dragged, sent now, edited or deleted. The queue
 * controls name the prompt under edit: its row shows the editor, and the others show a line with
 * the text and the buttons. Edits go through those controls, while sending and deleting go through
 * the composer's queue item with the same id. The parent owns the order and is told when a drag
 * starts and ends and when a key asks for a step. After an edit that ended here, focus returns to
 * the edit button.
 */
import { useAui } from '@assistant-ui/react';
import { Button, mergeClasses, skipSecondClick, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { endsWord } from '@vorn/ui/typing';
import { ArrowUp, FileText, GripVertical, Pencil, TriangleAlert, X } from 'lucide-react';
import { Reorder, useDragControls, useReducedMotion } from 'motion/react';
import { type ComponentProps, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { QueueItem } from '../../runtime/queue/createQueueAdapter';
import type { QueueControls } from '../../runtime/thread/sessionExtras';
import { nameMentions, restoreMentions } from '../mentions/mentionTokens';
import { SendKeyHint } from '../sendKey';
import { onFirstClick } from '../../common/onFirstClick';
import { TooltipIconButton } from '../../common/TooltipIconButton';
import { QueuedMessageEditor } from './QueuedMessageEditor';

interface QueuedMessageRowProps {
  item: QueueItem;
  /**
   * Undefined when the queue cannot be controlled; the row then has no edit button, but it can
   * still be sent or deleted.
   */
  controls: QueueControls | undefined;
  /** The send key sends this prompt now. */
  showEnterHint: boolean;
  canReorder: boolean;
  /** A row is being dragged, and the others make way for it. */
  glides: boolean;
  onDragStart: () => void;
  onDragEnd: () => void;
  /**
   * -1 moves the prompt one place up, 1 one place down.
   */
  onMove: (step: -1 | 1) => void;
}

/**
 * Any other key gives undefined. Neither step is 0, so one test for a falsy value is enough to
 * tell them apart.
 */
const STEPS: Readonly<Record<string, -1 | 1>> = { ArrowUp: -1, ArrowDown: 1 };

/** The list moves on the page with every prompt that comes or goes. Its rows are not to glide after it. */
const inPlace = () => 'none';

/** Stands back until the row is in use. */
const quietClass = 'opacity-65 group-focus-within/queued:opacity-100 group-hover/queued:opacity-100';

function QueuedAttachmentThumb({ name, src }: NonNullable<QueueItem['attachmentPreview']>) {
  // Both forms share this size, so a row is laid out the same with a picture or with an icon.
  const className = 'size-6 flex-none rounded-xs border border-border-subtle';
  return src ? (
    <img
      src={src}
      alt={`${name} attachment preview`}
      data-qa-id="vorn-composer-queue-attachment"
      className={`${className} object-cover`}
    />
  ) : (
    <span
      role="img"
      aria-label={`${name} attachment`}
      data-qa-id="vorn-composer-queue-attachment"
      className={`${className} grid place-items-center text-muted-foreground`}
    >
      <FileText />
    </span>
  );
}

/** One line of the prompt; where that is not all of it, a tooltip has the rest. */
function QueuedMessageText({ text }: { text: string }) {
  const line = useRef<HTMLSpanElement>(null);
  // The tooltip is controlled so that a wish to open can be refused when the whole text is in
  // view. A wish to close always passes.
  const [isOpen, setOpen] = useState(false);
  // Measured at the moment of asking, since the row's width changes with the window. Truncated
  // text has a `scrollWidth` beyond the `clientWidth`.
  const isCut = () => line.current !== null && line.current.scrollWidth > line.current.clientWidth;
  return (
    <Tooltip open={isOpen} onOpenChange={(wantsOpen) => setOpen(wantsOpen && isCut())}>
      <TooltipTrigger
        render={<span ref={line} data-qa-id="vorn-composer-queue-text" className="min-w-0 flex-1 truncate" />}
      >
        {text}
      </TooltipTrigger>
      <TooltipContent data-qa-id="vorn-composer-queue-tooltip" side="top" className="max-w-96">
        <span className="line-clamp-12 whitespace-pre-wrap">{text}</span>
      </TooltipContent>
    </Tooltip>
  );
}

/** The agent would not have the prompt. */
const NotSentMark = ({ reason }: { reason: string }) => (
  <Tooltip>
    <TooltipTrigger
      render={
        <span
          role="img"
          aria-label={`Not sent: ${reason}`}
          data-qa-id="vorn-composer-queue-failure"
          className="flex-none text-destructive"
        />
      }
    >
      <TriangleAlert className="size-3.5" />
    </TooltipTrigger>
    <TooltipContent side="top" className="max-w-96">
      {reason}
    </TooltipContent>
  </Tooltip>
);

export function QueuedMessageRow({
  item,
  controls,
  canReorder,
  glides,
  onDragStart,
  onDragEnd,
  ...props
}: QueuedMessageRowProps) {
  const { id, attachmentPreview } = item;
  // Without controls this compares undefined with the id, so the row never shows the editor.
  const isEditing = controls?.editingId === id;
  // The item does not listen for presses itself (`dragListener={false}`). The grip starts the drag
  // through these controls, so a press on the text or a button does not move the row.
  const dragControls = useDragControls();
  const isMotionReduced = useReducedMotion();
  const [isDragging, setDragging] = useState(false);
  const editButton = useRef<HTMLButtonElement>(null);
  // Set by a save or a cancel made in this row. An edit that ends from elsewhere leaves it false,
  // and so does not pull the focus here.
  const wasEditedHere = useRef(false);
  // An edit that goes on in another window shows here too, until something is typed here.
  const [typed, setTyped] = useState<string>();
  // Setting state while rendering makes React render again at once, so the next edit does not
  // begin with the words of the last one. The test for undefined is what ends the repetition.
  if (!isEditing && typed !== undefined) setTyped(undefined);
  // `??` passes over undefined only: a field that was cleared gives an empty `typed`, which stays
  // and does not bring the shared draft back.
  const draft = typed ?? controls?.getEditDraft() ?? '';

  useEffect(() => {
    // The edit button is on the page only when the editor has gone, so the focus has to wait for
    // this effect. The flag is taken down first, so that it serves for one edit.
    if (isEditing || !wasEditedHere.current) return;
    wasEditedHere.current = false;
    editButton.current?.focus();
  }, [isEditing]);

  const save = () => {
    // A commit that is refused leaves the flag down: the edit was not ended from here.
    if (controls?.commitEdit(id, draft)) wasEditedHere.current = true;
  };
  const cancel = () => {
    // Raised before the controls are called, so it is set by the time the effect sees the edit
    // end.
    wasEditedHere.current = true;
    controls?.cancelEdit();
  };

  return (
    <Reorder.Item
      as="li"
      value={id}
      layout="position"
      role="listitem"
      // Its buttons have the keyboard, the grip among them.
      tabIndex={undefined}
      dragListener={false}
      dragControls={dragControls}
      {...(!glides && { transformTemplate: inPlace })}
      {...(isMotionReduced && { transition: { duration: 0 } })}
      onDragStart={() => {
        // This state gives the row its raised look. The call below lets the parent take over the
        // order, which in turn sets `glides` for the rows.
        setDragging(true);
        onDragStart();
      }}
      onDragEnd={() => {
        setDragging(false);
        onDragEnd();
      }}
      data-qa-id="vorn-composer-queue-item"
      data-queue-item-id={id}
      data-dragging={isDragging || undefined}
      className={mergeClasses(
        'group/queued @container/queued relative',
        isDragging
          ? 'z-1 rounded-md bg-popover shadow-md'
          : 'shadow-[inset_0_1px_0_var(--hairline)] hover:bg-state-hover',
      )}
    >
      {isEditing ? (
        <QueuedMessageEditor
          draft={nameMentions(draft)}
          canSaveEmpty={attachmentPreview !== undefined}
          onDraftChange={(edited) => {
            // The field shows the draft through `nameMentions`, so its text goes through
            // `restoreMentions`, with the original prompt at hand, before it is kept. `typed` and
            // the shared draft thus hold the same form.
            const text = restoreMentions(edited, item.prompt);
            // Kept in the row for its own field and passed on to the controls, from which a row
            // with nothing typed takes its draft.
            setTyped(text);
            controls?.setEditDraft(text);
          }}
          onSave={save}
          onCancel={cancel}
        />
      ) : (
        <div className={mergeClasses('flex h-8 items-center gap-2 pr-1', canReorder ? 'pl-1' : 'pl-3')}>
          {canReorder && <Grip onMove={props.onMove} onPointerDown={(event) => dragControls.start(event)} />}
          {attachmentPreview && <QueuedAttachmentThumb {...attachmentPreview} />}
          <QueuedMessageText text={nameMentions(item.prompt)} />
          {item.failure !== undefined && <NotSentMark reason={item.failure} />}
          <RowActions
            item={item}
            showEnterHint={props.showEnterHint}
            {...(controls && { editButton, onEdit: () => void controls.beginEdit(id) })}
          />
        </div>
      )}
    </Reorder.Item>
  );
}

/**
 * A press starts the drag of the row, and the arrow keys do the same work a step at a time without
 * one. `touch-none` keeps the browser from scrolling the list when a finger pulls the grip.
 */
function Grip({
  onMove,
  onPointerDown,
}: Pick<QueuedMessageRowProps, 'onMove'> & Pick<ComponentProps<'button'>, 'onPointerDown'>) {
  const onKeyDown = (event: KeyboardEvent) => {
    const step = STEPS[event.key];
    if (!step) return;
    // The list can scroll, and an arrow key would scroll it as well as move the prompt. Keys that
    // are no step have left above and keep their effect.
    event.preventDefault();
    onMove(step);
  };
  return (
    <TooltipIconButton
      tooltip="Drag to reorder"
      aria-label="Reorder queued message"
      aria-keyshortcuts="ArrowUp ArrowDown"
      data-qa-id="vorn-composer-queue-grip"
      className={mergeClasses('-mr-1.5 cursor-grab touch-none active:cursor-grabbing', quietClass)}
      {...(onPointerDown && { onPointerDown })}
      onKeyDown={onKeyDown}
    >
      <GripVertical />
    </TooltipIconButton>
  );
}

interface RowActionsProps {
  item: QueueItem;
  showEnterHint: boolean;
  editButton?: React.Ref<HTMLButtonElement>;
  /**
   * Given together with `editButton`, and only when there are controls; without it the edit button
   * is not drawn.
   */
  onEdit?: () => void;
}

function RowActions({ item: { id }, showEnterHint, editButton, onEdit }: RowActionsProps) {
  const aui = useAui();
  // Looked up on each click and not while rendering, so the action goes to the item that the
  // composer holds under this id at that time.
  const queued = () => aui.composer().queueItem({ id });
  return (
    <span className={mergeClasses('flex flex-none items-center', quietClass)}>
      <Button
        variant="ghost"
        size="xs"
        data-qa-id="vorn-composer-queue-send-now"
        className="font-normal"
        onClick={onFirstClick(() => queued().move({ lane: 'steer', insertAfter: null }))}
      >
        {showEnterHint && <SendKeyHint />}
        <span className="@max-3xs/queued:sr-only">Send now</span>
        <ArrowUp className="@3xs/queued:hidden" />
      </Button>
      {onEdit && (
        <TooltipIconButton
          ref={editButton}
          tooltip="Edit queued message"
          aria-label="Edit queued message"
          data-qa-id="vorn-composer-queue-edit"
          // It gets the keyboard when an edit is saved: a second Enter would open that again, and the queue would wait for it.
          onKeyDown={(event) => endsWord(event) && event.preventDefault()}
          onClick={() => {
            // The field comes to its place, and the next words would replace the one below the pointer.
            skipSecondClick(window);
            // Comes after the guard, which has to stand before the editor takes the place of this
            // row under the pointer.
            onEdit();
          }}
        >
          <Pencil />
        </TooltipIconButton>
      )}
      <TooltipIconButton
        tooltip="Delete queued message"
        aria-label="Delete queued message"
        data-qa-id="vorn-composer-queue-delete"
        className="hover:text-destructive"
        onClick={onFirstClick(() => queued().remove())}
      >
        <X />
      </TooltipIconButton>
    </span>
  );
}
