import { useVirtualizer } from '@tanstack/react-virtual';
import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react';
import type { SessionListEntry } from '../model/listEntries';

interface SessionInboxProps {
  entries: readonly SessionListEntry[];
  renderEntry: (entry: SessionListEntry) => ReactNode;
  /** What the list shows; it begins at its top again when that changes. */
  viewKey: string;
  /** Stands below the list, or in its place. */
  children?: ReactNode;
}

const ROW_HEIGHT = 30;
const SPACE_BEFORE = 5;

const rowButton = (root: HTMLElement | null, sessionId: string) =>
  root?.querySelector<HTMLElement>(`[data-session-id="${CSS.escape(sessionId)}"]`);

/** Draws only the entries in view and a few around them. */
export function SessionInbox({ entries, renderEntry, viewKey, children }: SessionInboxProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const list = useVirtualizer({
    count: entries.length,
    getScrollElement: () => scroller.current,
    estimateSize: (index) => ROW_HEIGHT + (entries[index]?.hasSpaceBefore ? SPACE_BEFORE : 0),
    getItemKey: (index) => entries[index]?.key ?? index,
    gap: 1,
    overscan: 10,
  });
  useEffect(() => {
    scroller.current?.scrollTo({ top: 0 });
  }, [viewKey]);

  /** Moves the focus from row to row, also to one that is not drawn yet. */
  const onKeyDown = (event: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    const id = event.target instanceof HTMLElement && event.target.dataset.sessionId;
    if (!step || !id) return;
    const rows = entries.flatMap((entry, index) => (entry.kind === 'row' ? [{ id: entry.id, index }] : []));
    const next = rows[rows.findIndex((row) => row.id === id) + step];
    if (!next) return;
    event.preventDefault();
    list.scrollToIndex(next.index);
    const focus = () => rowButton(scroller.current, next.id)?.focus();
    focus();
    requestAnimationFrame(focus);
  };

  return (
    <div
      ref={scroller}
      onKeyDown={onKeyDown}
      className="min-h-0 flex-1 overflow-x-hidden overflow-y-auto overscroll-contain px-2 [scrollbar-width:none]"
    >
      {entries.length > 0 && (
        <div role="list" className="relative" style={{ height: list.getTotalSize() }}>
          {list.getVirtualItems().map(({ index, key, start }) => {
            const entry = entries[index];
            return (
              entry && (
                <div
                  key={key}
                  ref={list.measureElement}
                  role="listitem"
                  aria-posinset={index + 1}
                  aria-setsize={entries.length}
                  data-index={index}
                  className="absolute inset-x-0 top-0"
                  style={{ transform: `translateY(${start}px)`, paddingTop: entry.hasSpaceBefore ? SPACE_BEFORE : 0 }}
                >
                  {renderEntry(entry)}
                </div>
              )
            );
          })}
        </div>
      )}
      {children}
    </div>
  );
}
