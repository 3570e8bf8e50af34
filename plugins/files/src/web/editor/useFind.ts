import type { CodeViewHandle } from '@pierre/diffs/react';
import { isFindShortcut, resolveFindScope } from '@vorn/ui';
import { insidesOfView } from '@vorn/ui/diffs/insides';
import { type RefObject, useCallback, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';

const isIn = (attribute: string, event: Event) =>
  event.composedPath().some((node) => node instanceof Element && node.hasAttribute(attribute));

/** In a narrower view the panel has a row more. */
const NARROW = 400;

export interface SearchInView {
  /** How far its panel reaches down from the top of the view; 0 while it is closed. */
  height: number;
  /** The view tells how its search stands; undefined once it is closed. */
  onChange(state: unknown): void;
}

/** Ctrl+F opens the view's search. Who closes it goes on at the words that were found. */
export function useFind(
  view: RefObject<CodeViewHandle<undefined, undefined> | null>,
  scroller: RefObject<HTMLElement | null>,
  item: string,
  editable: boolean,
): SearchInView {
  const [height, setHeight] = useState(0);
  const onChange = useCallback((state: unknown) => {
    if (state === undefined) setHeight(0);
  }, []);
  useEffect(() => {
    const element = scroller.current;
    if (!element) return undefined;
    element.setAttribute('data-find-scope', '');
    const close = (event: Event) => {
      const editor = view.current?.getEditor(item);
      const instance = view.current?.getInstance();
      if (!editor || !instance || !event.composedPath().includes(element)) return;
      event.preventDefault();
      event.stopPropagation();
      const { search } = insidesOfView(instance);
      const found = search.state.current;
      search.closeInPlace();
      // The view itself gives the keyboard back only where the caret's line is drawn.
      if (!found) return editor.focus({ preventScroll: true });
      const line = found.lineNumber - 1;
      const start = { line, character: found.startCharacter };
      editor.setSelections([{ start, end: { line, character: found.endCharacter }, direction: 'forward' }]);
    };
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && isIn('data-search-panel-overlay', event)) close(event);
      if (!isFindShortcut(event) || resolveFindScope() !== element) return;
      // The view would hear this key itself, but leaves alone what the desktop shell has prevented.
      event.preventDefault();
      // It may go to a word at once, and needs its room for that.
      flushSync(() => setHeight(element.clientWidth < NARROW ? 128 : 88));
      const instance = view.current?.getInstance();
      if (!instance) return;
      // There is one text. While it is searched again the pressed button loses the keyboard, and "Replace" would vanish.
      insidesOfView(instance).search.syncFocus = () => {};
      instance.openSearch({ scope: editable ? { itemId: item } : 'all' });
    };
    const onClick = (event: MouseEvent) => {
      if (isIn('data-search-close', event)) close(event);
    };
    const stop = new AbortController();
    const beforeTheView = { capture: true, signal: stop.signal };
    window.addEventListener('keydown', onKeyDown, beforeTheView);
    window.addEventListener('click', onClick, beforeTheView);
    return () => stop.abort();
  }, [view, scroller, item, editable]);
  return { height, onChange };
}
