import { pressedKey } from '@vorn/kernel/keys';
import { VirtualList, type VirtualListHandle } from '@vorn/ui';
import { type KeyboardEvent, type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import type { SessionListEntry } from '../model/listEntries';

interface SessionInboxProps {
  entries: readonly SessionListEntry[];
  renderEntry: (entry: SessionListEntry) => ReactNode;
  activeId: string | null;
  /** What the list shows; it begins at its top again when that changes. */
  viewKey: string;
  selectAll: (anchor: string) => void;
  extendSelection: (from: string, to: string) => void;
  clearSelection: () => void;
  /** Stands below the list, or in its place. */
  children?: ReactNode;
}

const ROW_HEIGHT = 30;
const SPACE_BEFORE = 5;

const rowButton = (root: HTMLElement | null | undefined, sessionId: string) =>
  root?.querySelector<HTMLElement>(`[data-session-id="${CSS.escape(sessionId)}"]`);

/** A row is one stop of the Tab key. From there the arrows lead to its other buttons. */
function walkAlongRow(event: KeyboardEvent): void {
  const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
  if (!step || !(event.target instanceof HTMLButtonElement)) return;
  const buttons = Array.from(event.target.closest('[data-list-row]')?.querySelectorAll('button') ?? []);
  const next = buttons[buttons.indexOf(event.target) + step];
  if (!next) return;
  event.preventDefault();
  next.focus();
}

export function SessionInbox({
  entries,
  renderEntry,
  activeId,
  viewKey,
  selectAll,
  extendSelection,
  clearSelection,
  children,
}: SessionInboxProps) {
  const list = useRef<VirtualListHandle>(null);
  useEffect(() => {
    list.current?.scroller?.scrollTo({ top: 0 });
  }, [viewKey]);

  const showActive = useEffectEvent(() => {
    const index = entries.findIndex((entry) => entry.kind === 'row' && entry.id === activeId);
    if (index >= 0) list.current?.scrollToIndex(index);
  });
  useEffect(() => showActive(), [activeId]);

  /** Moves the focus from row to row, also to one that is not drawn yet. */
  const onKeyDown = (event: KeyboardEvent) => {
    walkAlongRow(event);
    const id = event.target instanceof HTMLElement && event.target.dataset.sessionId;
    if (!id) return;
    if (pressedKey(event) === 'KeyA' && (event.ctrlKey || event.metaKey) && !event.shiftKey && !event.altKey) {
      event.preventDefault();
      selectAll(id);
      return;
    }
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step) return;
    const rows = entries.flatMap((entry, index) => (entry.kind === 'row' ? [{ id: entry.id, index }] : []));
    const next = rows[rows.findIndex((row) => row.id === id) + step];
    if (!next) return;
    event.preventDefault();
    if (event.shiftKey) extendSelection(id, next.id);
    list.current?.scrollToIndex(next.index);
    const focus = () => rowButton(list.current?.scroller, next.id)?.focus();
    focus();
    requestAnimationFrame(focus);
  };

  return (
    <VirtualList
      ref={list}
      count={entries.length}
      estimateSize={(index) => ROW_HEIGHT + (entries[index]?.hasSpaceBefore ? SPACE_BEFORE : 0)}
      getKey={(index) => entries[index]?.key ?? index}
      gap={1}
      onKeyDown={onKeyDown}
      onClick={({ target, currentTarget }) => {
        // Menus and dialogs of a row are its children here, but stand elsewhere on the page.
        if (!(target instanceof Element) || !currentTarget.contains(target)) return;
        if (!target.closest('[data-session-row], button, input')) clearSelection();
      }}
      // Room for the ring of the first row and the last.
      className="-mt-0.75 min-h-0 flex-1 scroll-py-1 px-2 py-0.75 [scrollbar-width:none]"
      renderRow={(index) => {
        const entry = entries[index];
        return (
          entry && (
            <div data-list-row style={{ paddingTop: entry.hasSpaceBefore ? SPACE_BEFORE : 0 }}>
              {renderEntry(entry)}
            </div>
          )
        );
      }}
    >
      {children}
    </VirtualList>
  );
}
