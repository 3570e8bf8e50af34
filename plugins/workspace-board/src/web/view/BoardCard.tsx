/*
 * Draws one session as a card that can be opened, dragged and renamed in place. The parts that
 * depend on the kind of session come in as `renderers`, while the card keeps two states: whether
 * somebody has come near, which brings the menu, and whether the name is being edited, which
 * replaces title and menu with a field and stops dragging. A ref shared with the board remembers
 * the last focused card, so that focus survives a move between columns.
 */
import { messageOf, objectRef } from '@vorn/kernel';
import { useDomainObject, useObjectRefDrag } from '@vorn/kernel/react';
import {
  normalizeIdentityColor,
  type Workspace,
  type WorkSession,
  type WorkSessionParts,
  workSessionsObject,
  workSessionType,
  workSessionLabel,
} from '@vorn/plugin-work-sessions/contracts';
import { focusRing, formatRelativeTime, mergeClasses, RenameField, useTickingNow } from '@vorn/ui';
import { Folder } from 'lucide-react';
import { memo, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { useBoardServices } from '../services';

/**
 * A component of its own, so that a tick of the clock renders this text again and not the whole
 * card.
 */
const BoardCardAge = ({ time }: { time: number }) => (
  <span className="ml-auto flex-none pr-0.5 tabular-nums">{formatRelativeTime(time, useTickingNow(30_000))}</span>
);

interface BoardCardRenameProps {
  workSession: WorkSession;
  onDone: () => void;
  keyboardAfter: RefObject<HTMLElement | null>;
}

/**
 * Mounted just while the name is edited. `onDone` and `keyboardAfter` pass straight through to the
 * field; a failed rename is told as a toast, with a general text for errors that bring no message.
 */
function BoardCardRename({ workSession, ...field }: BoardCardRenameProps) {
  const { tell } = useBoardServices();
  const sessions = useDomainObject(workSessionsObject);
  return (
    <RenameField
      aria-label="Rename session"
      name={workSessionLabel(workSession)}
      onRename={(next) => sessions?.methods.rename({ id: workSession.id, title: next })}
      onError={(error) =>
        tell({
          level: 'error',
          title: 'Could not rename session',
          description: messageOf(error, 'The session was not renamed.'),
        })
      }
      {...field}
      className="pointer-events-auto h-6 px-1"
    />
  );
}

/**
 * The card is memoized, so these props should keep their identity between renders. The callbacks
 * take the session's id for that reason: one function can serve all cards, where a closure per
 * card would defeat the memo.
 */
interface BoardCardProps {
  workSession: WorkSession;
  /**
   * Without a workspace the open button is labelled and titled with the session's title alone.
   */
  workspace: Workspace | undefined;
  renderers: WorkSessionParts;
  open: (workSessionId: string) => void;
  isDragged: boolean;
  onDragStart: (workSessionId: string) => void;
  onDragEnd: () => void;
  /** The card that had the keyboard last, also in its menu. */
  lastReachedRef: RefObject<string | undefined>;
}

/** A session on the board. There may be hundreds: the menu is made once somebody comes near. */
export const BoardCard = memo(function BoardCard({
  workSession,
  workspace,
  renderers: { Glyph, Status, Decorations, Menu },
  open,
  isDragged,
  onDragStart,
  onDragEnd,
  lastReachedRef,
}: BoardCardProps) {
  const { id, archived, updatedAt } = workSession;
  const title = workSessionLabel(workSession);
  // Goes to true once and is not reset, so the menu stays mounted after the pointer has left and
  // further events cause no new render.
  const [isReached, setReached] = useState(false);
  const [isRenaming, setRenaming] = useState(false);
  const openButton = useRef<HTMLButtonElement>(null);
  // A card that goes to another column is made anew there, and keeps the keyboard.
  useLayoutEffect(() => {
    // When a focused element leaves the document, focus falls back to the body. That check tells a
    // card that was moved from a user who has since gone to another control, whose focus must not
    // be taken. The layout effect runs before the browser paints.
    if (lastReachedRef.current === id && document.activeElement === document.body) openButton.current?.focus();
  }, [lastReachedRef, id]);
  // Given to the menu as its trigger and to the rename field as `keyboardAfter`. The trigger is
  // unmounted during a rename and fills the ref again when the title and menu return.
  const menuButton = useRef<HTMLElement>(null);
  // Off while renaming, so that dragging the pointer in the name field selects text instead of
  // moving the card.
  const drag = useObjectRefDrag([objectRef(workSessionType, id)], { disabled: isRenaming });

  // The open button is a sibling stretched over the card, since buttons must not be nested. The
  // rows above it let pointer events through to it, and the rename field, menu and decorations
  // turn them on again for themselves.
  return (
    <article
      data-board-card={id}
      draggable={drag.draggable}
      onDragStart={(event) => {
        // Both calls are needed: the hook handles the drag itself, and the board's callback learns
        // which card is on its way.
        drag.onDragStart(event);
        onDragStart(id);
      }}
      onDrag={drag.onDrag}
      onDragEnd={(event) => {
        // Mirrors the start, so that hook and board both learn that the drag is over.
        drag.onDragEnd(event);
        onDragEnd();
      }}
      onPointerOver={() => setReached(true)}
      onFocus={() => {
        // Focus counts as coming near too, otherwise the menu would be missing for keyboard users.
        // React's focus event bubbles, so focus on a control inside the card arrives here as well.
        setReached(true);
        // Written to a ref, so that moving through the cards by keyboard renders nothing for it.
        lastReachedRef.current = id;
      }}
      className={mergeClasses(
        'group/card relative flex h-15 flex-none flex-col justify-center gap-0.5 rounded-md bg-composer-draft pr-2 pl-2.5 ring-1 ring-hairline [--text-muted:var(--muted-foreground)] hover:ring-border',
        isDragged && 'opacity-50',
      )}
    >
      <button
        ref={openButton}
        type="button"
        aria-label={workspace ? `Open ${title} in ${workspace.name}` : `Open ${title}`}
        title={workspace ? `${title}\n${workspace.name}` : title}
        onClick={() => open(id)}
        className={mergeClasses('absolute inset-0 rounded-md border border-transparent', focusRing)}
      />
      <div className="pointer-events-none relative flex h-6 min-w-0 items-center gap-1.5">
        <span className="grid size-4 flex-none place-items-center">
          <Glyph workSession={workSession} decorative />
          {/* In the place of a glyph that shows nothing. */}
          <Folder
            aria-hidden
            className="hidden size-3.5 text-muted-foreground only:block"
            style={{ color: normalizeIdentityColor(workspace?.color) ?? undefined }}
          />
        </span>
        {isRenaming ? (
          <BoardCardRename workSession={workSession} onDone={() => setRenaming(false)} keyboardAfter={menuButton} />
        ) : (
          <>
            <h3 className={mergeClasses('min-w-0 flex-1 truncate font-medium', archived && 'text-muted-foreground')}>
              {title}
            </h3>
            {isReached && (
              <span className="pointer-events-auto absolute right-0 flex flex-none opacity-0 group-hover/card:static group-hover/card:opacity-100 focus-within:static focus-within:opacity-100 has-[[data-popup-open]]:static has-[[data-popup-open]]:opacity-100">
                <Menu
                  workSession={workSession}
                  onRename={() => setRenaming(true)}
                  label={`Session actions for ${title}`}
                  side="bottom"
                  triggerRef={menuButton}
                />
              </span>
            )}
          </>
        )}
      </div>
      <div className="pointer-events-none relative flex h-4 min-w-0 items-center gap-2 pl-5.5 text-xs text-muted-foreground">
        <Status workSession={workSession} />
        <span className="pointer-events-auto flex min-w-0 items-center gap-1 empty:hidden">
          <Decorations workSession={workSession} slot="row" interactive />
        </span>
        <BoardCardAge time={updatedAt} />
      </div>
    </article>
  );
});
