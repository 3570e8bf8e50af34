import type { SavedItem } from '@vorn/plugin-work-sessions/contracts';
import { focusRing, mergeClasses, TipButton } from '@vorn/ui';
import { ArrowRight, Bookmark, SquareTerminal, X } from 'lucide-react';
import { memo, type MouseEvent, useState } from 'react';
import type { SavedPresentation } from './savedList';

interface SavedItemRowProps {
  item: SavedItem;
  presentation: SavedPresentation;
  age: string;
  onOpen: (item: SavedItem) => void;
  onRemove: (item: SavedItem) => void;
}

/** More than three lines can hold. A passage may be long, and there may be hundreds of them. */
const SHOWN_LENGTH = 1000;

function Mark({ presentation }: Pick<SavedItemRowProps, 'presentation'>) {
  if (presentation === 'quote') return <span className="w-0.5 self-stretch rounded-full bg-border" />;
  const Icon = presentation === 'bookmark' ? Bookmark : SquareTerminal;
  return <Icon className="mt-[calc((var(--text-sm--line-height)-14px)/2)] text-muted-foreground" />;
}

function Words({ item: { title, text }, presentation }: Pick<SavedItemRowProps, 'item' | 'presentation'>) {
  const words = text.trim();
  if (presentation === 'bookmark')
    return <span className="block truncate font-medium">{title || 'Untitled chat'}</span>;
  if (presentation === 'output') return <span className="block truncate font-mono">{words.split('\n', 1)}</span>;
  return (
    <span className="line-clamp-3 wrap-anywhere whitespace-pre-line">{words.slice(0, SHOWN_LENGTH) || 'Untitled'}</span>
  );
}

/** Who goes through the list with the keyboard stays in it. */
function focusNeighbour({ detail, currentTarget }: MouseEvent): void {
  const row = currentTarget.closest('li');
  if (detail === 0) (row?.nextElementSibling ?? row?.previousElementSibling)?.querySelector('button')?.focus();
}

const RowActions = ({ onRemove }: { onRemove: () => void }) => (
  <span className="pointer-events-none absolute top-1.5 right-2 flex items-center gap-1 text-muted-foreground opacity-0 group-focus-within:opacity-100 group-hover:opacity-100">
    <TipButton
      aria-label="Remove from Saved"
      className="pointer-events-auto"
      onClick={(event) => {
        // The next item comes to its place, and is not what the second click of a double one means.
        if (event.detail > 1) return;
        focusNeighbour(event);
        onRemove();
      }}
    >
      <X />
    </TipButton>
    <ArrowRight aria-hidden />
  </span>
);

/** Something saved, and the way back to it. */
export const SavedItemRow = memo(function SavedItemRow({
  item,
  presentation,
  age,
  onOpen,
  onRemove,
}: SavedItemRowProps) {
  const label = presentation === 'bookmark' ? 'Bookmarked chat' : item.title || 'Untitled';
  // Hundreds of rows appear at once, and few of them are ever acted on.
  const [isReached, setReached] = useState(false);
  const reach = () => setReached(true);
  return (
    <li data-qa-id="saved-item" onPointerOver={reach} onFocus={reach} className="group relative">
      <button
        type="button"
        onClick={() => onOpen(item)}
        className={mergeClasses(
          'flex w-full gap-2.5 rounded-sm border border-transparent py-2 pr-16 pl-2.5 text-left group-hover:bg-state-hover',
          focusRing,
        )}
      >
        <span aria-hidden className="flex w-4 flex-none justify-center">
          <Mark presentation={presentation} />
        </span>
        <span className="min-w-0 flex-1">
          <Words item={item} presentation={presentation} />
          <span className="mt-0.5 block truncate text-xs text-muted-foreground">
            {label} · {age}
          </span>
        </span>
      </button>
      {isReached && <RowActions onRemove={() => onRemove(item)} />}
    </li>
  );
});
