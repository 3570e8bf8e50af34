/*
 * Shows a find bar over a scope and connects it to the FindInPane that does the searching. Open
 * state, query and matches come out of that object through useSyncExternalStore; typing, keys and
 * buttons go back into it as calls. A shortcut heard on the whole window opens the bar, and
 * closing it gives the focus back.
 */
import { ChevronDown, ChevronUp, X } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import type { KeyboardEvent, RefObject } from 'react';
import { flushSync } from 'react-dom';
import { Button } from '../button/Button';
import { Input } from '../forms/Input';
import { Toggle } from '../forms/Toggle';
import { popupSurfaceClass } from '../popups/popupClasses';
import { mergeClasses } from '../styling/mergeClasses';
import { FindInPane } from './FindInPane';
import { describeFindCount, isFindShortcut, resolveFindScope } from './findTarget';

export interface FindBarProps {
  /** The scope over which the bar stands. */
  rootRef: RefObject<Element | null>;
  /** The part of the scope that is searched; without it, all of the scope. */
  searchRootSelector?: string | undefined;
  qaPrefix: string;
  placeholder?: string | undefined;
  className?: string | undefined;
  onOpenChange?: ((open: boolean) => void) | undefined;
}

export function FindBar({
  rootRef,
  searchRootSelector,
  qaPrefix,
  placeholder = 'Find',
  className,
  onOpenChange,
}: FindBarProps) {
  // The initialiser runs once for each mounted bar; an object made anew at each render would lose
  // the query and its matches.
  const [find] = useState(() => new FindInPane());
  const { open, query, caseSensitive, matches, activeIndex } = useSyncExternalStore(find.subscribe, () => find.state);
  const bar = useRef<HTMLElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const focusBefore = useRef<Element | null>(null);

  useEffect(() => {
    // Both places are passed as functions, because the bar's element exists only while it is open
    // and the searched part may appear later.
    find.searchIn(
      () => (searchRootSelector ? (rootRef.current?.querySelector(searchRootSelector) ?? null) : rootRef.current),
      () => bar.current,
    );
  }, [find, rootRef, searchRootSelector]);

  // Unmounting has to close the search too, or its observer, listeners and highlights would
  // outlive the bar.
  useEffect(() => () => find.closeBar(), [find]);

  // As an effect event it calls the latest onOpenChange, while a new callback alone triggers no
  // report. The first report comes on mount, with false.
  const reportOpen = useEffectEvent((isOpen: boolean) => onOpenChange?.(isOpen));
  useEffect(() => reportOpen(open), [open]);

  useEffect(() => {
    const openOnShortcut = (event: globalThis.KeyboardEvent) => {
      // Every mounted bar hears the shortcut; only the one whose root is the resolved scope
      // answers, and the others leave the event alone.
      if (!isFindShortcut(event) || !rootRef.current || resolveFindScope() !== rootRef.current) return;
      event.preventDefault();
      // With the bar already open the focus may be in its own input, which is no place to return
      // to after closing.
      if (!find.state.open) focusBefore.current = document.activeElement;
      // The input is rendered only while the bar is open. Without a synchronous render its ref
      // would still be null on the next line.
      flushSync(() => find.openBar());
      input.current?.focus();
      input.current?.select();
    };
    window.addEventListener('keydown', openOnShortcut, { capture: true });
    return () => window.removeEventListener('keydown', openOnShortcut, { capture: true });
  }, [find, rootRef]);

  const close = () => {
    find.closeBar();
    // Without preventScroll the browser could scroll away from the match that was just found.
    if (focusBefore.current instanceof HTMLElement) focusBefore.current.focus({ preventScroll: true });
  };

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Escape') {
      // Escape ends here, so that nothing further out in the React tree closes along with the bar.
      event.stopPropagation();
      close();
    } else if (event.key === 'Enter') {
      if (event.shiftKey) find.prev();
      else find.next();
    } else {
      // Other keys leave before preventDefault, otherwise nothing could be typed into the input.
      return;
    }
    event.preventDefault();
  };

  // This return has to stay below all hooks, which React needs in the same order at each render.
  if (!open) return null;
  const count = describeFindCount(query, matches.length, activeIndex);
  // Shared by the last three buttons. The close button overrides disabled, as it has to work
  // without matches.
  const step = { variant: 'ghost', size: 'icon-sm', type: 'button', disabled: matches.length === 0 } as const;
  return (
    <search
      ref={bar}
      data-find-ignore=""
      data-qa-id={`${qaPrefix}-bar`}
      className={mergeClasses(
        'absolute top-3 right-3 z-30 flex max-w-[calc(100%-24px)] items-center gap-0.5 p-1',
        popupSurfaceClass,
        className,
      )}
    >
      <Input
        ref={input}
        value={query}
        placeholder={placeholder}
        aria-label={placeholder}
        data-qa-id={`${qaPrefix}-input`}
        onChange={(event) => find.setQuery(event.target.value)}
        onKeyDown={onKeyDown}
        className="h-control-sm w-44 rounded-sm px-2"
      />
      <span
        aria-hidden="true"
        data-qa-id={`${qaPrefix}-count`}
        className="min-w-12 px-1.5 text-center text-xs whitespace-nowrap text-muted-foreground tabular-nums"
      >
        {count.shown}
      </span>
      <span role="status" className="sr-only">
        {count.spoken}
      </span>
      <Toggle
        size="sm"
        pressed={caseSensitive}
        onPressedChange={() => find.toggleCaseSensitive()}
        aria-label="Match case"
        data-qa-id={`${qaPrefix}-case`}
        className="rounded-sm"
      >
        Aa
      </Toggle>
      <Button {...step} aria-label="Previous match" data-qa-id={`${qaPrefix}-prev`} onClick={() => find.prev()}>
        <ChevronUp />
      </Button>
      <Button {...step} aria-label="Next match" data-qa-id={`${qaPrefix}-next`} onClick={() => find.next()}>
        <ChevronDown />
      </Button>
      <Button {...step} disabled={false} aria-label="Close find" data-qa-id={`${qaPrefix}-close`} onClick={close}>
        <X />
      </Button>
    </search>
  );
}
