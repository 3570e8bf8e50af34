/*
 * Draws a small toolbar beside selected words, with a copy button and either save or remove. It is
 * first rendered hidden, measured in a layout effect and placed before the browser paints, so it
 * isn't seen to jump. It is drawn through a portal, into the focus container if there is one and
 * otherwise into the body. The menu never closes itself: it calls onDismiss, and its owner takes
 * it away.
 */
import { useCopyToClipboard } from '@vorn/kernel/react';
import { Button, mergeClasses, popupSurfaceClass } from '@vorn/ui';
import { useFocusLayer, useFocusPortalContainer } from '@vorn/ui/reading';
import { Bookmark, BookmarkX, Check, Copy } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';

const GAP = 8;

interface SavedSelectionMenuProps {
  /** The words it belongs to, in the window. */
  anchor: Pick<DOMRect, 'top' | 'bottom' | 'left' | 'width'>;
  mode: 'save' | 'remove';
  text: string;
  onSave: () => void;
  onRemove: () => void;
  onCopy: () => void;
  onDismiss: () => void;
  qaId?: string;
}

/**
 * The lower bound is applied last, so in a window too small for the menu it starts at GAP and runs
 * over the far edge instead of the near one.
 */
const within = (value: number, most: number) => Math.max(GAP, Math.min(value, most - GAP));

/**
 * Above the words if there is room, else below. With a menu 34 high and words from 100 to 120,
 * above is 100 - 34 - 8 = 58 and is taken. With words from 40 to 60 it would be -2, so the menu
 * goes to 60 + 8 = 68. The result is then kept within the window.
 */
function placeMenu({ top, bottom, left, width }: SavedSelectionMenuProps['anchor'], menu: HTMLElement) {
  const above = top - menu.offsetHeight - GAP;
  return {
    top: within(above >= GAP ? above : bottom + GAP, innerHeight - menu.offsetHeight),
    left: within(left + width / 2 - menu.offsetWidth / 2, innerWidth - menu.offsetWidth),
  };
}

/** Escape, a press beside the menu, and the keyboard's way to another place take it away and do nothing else. */
function useDismissal(menu: { current: HTMLElement | null }, onDismiss: () => void): void {
  // The listeners are added once and read the callback through this ref, so an owner that passes a
  // new function on each render doesn't cause them to be bound again.
  const latest = useRef(onDismiss);
  latest.current = onDismiss;
  useEffect(() => {
    const key = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      // This listener captures on the window, so it runs before those further down, and Escape
      // doesn't also close what lies around the menu.
      event.stopPropagation();
      latest.current();
    };
    const leave = ({ target }: Event) => {
      if (!menu.current?.contains(target as Node)) latest.current();
    };
    addEventListener('keydown', key, { capture: true });
    addEventListener('pointerdown', leave, { capture: true });
    addEventListener('focusin', leave);
    return () => {
      removeEventListener('keydown', key, { capture: true });
      removeEventListener('pointerdown', leave, { capture: true });
      removeEventListener('focusin', leave);
    };
  }, [menu]);
}

/** What can be done with selected words. */
export function SavedSelectionMenu({ anchor, mode, text, qaId = 'selection-menu', ...props }: SavedSelectionMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<{ top: number; left: number }>();
  const { isCopied, copyToClipboard } = useCopyToClipboard();
  const container = useFocusPortalContainer();
  useFocusLayer(true);
  useDismissal(menu, props.onDismiss);
  useLayoutEffect(() => {
    // Runs again for a new anchor, which is how the menu follows words that have moved.
    if (menu.current) setPlace(placeMenu(anchor, menu.current));
  }, [anchor]);

  const copy = () => {
    copyToClipboard(text);
    props.onCopy();
  };
  return createPortal(
    <div
      ref={menu}
      role="toolbar"
      aria-label="Selection"
      data-qa-id={qaId}
      // The words stay selected.
      onPointerDown={(event) => event.preventDefault()}
      onMouseDown={(event) => event.preventDefault()}
      style={place ?? { top: 0, left: 0, visibility: 'hidden' }}
      className={mergeClasses('fixed z-50 flex h-8.5 items-center gap-1 px-1', popupSurfaceClass)}
    >
      {mode === 'save' ? (
        <Button variant="ghost" size="xs" data-qa-id={`${qaId}-save`} onClick={props.onSave}>
          <Bookmark data-icon="inline-start" />
          Save
        </Button>
      ) : (
        <Button variant="ghost" size="xs" data-qa-id={`${qaId}-remove`} onClick={props.onRemove}>
          <BookmarkX data-icon="inline-start" />
          Remove
        </Button>
      )}
      <span aria-hidden className="h-4 w-px bg-border" />
      <Button variant="ghost" size="icon-xs" aria-label="Copy" data-qa-id={`${qaId}-copy`} onClick={copy}>
        {isCopied ? <Check /> : <Copy />}
      </Button>
    </div>,
    container ?? document.body,
  );
}
