/*
 * Shows a text over the whole window and keeps one paragraph in focus. A single layout effect
 * starts `ParagraphFocus` and the visit counter, connects keys, scrolling, pointer and copying to
 * them, and reports the visit when the reader goes away. That effect runs once, so its handlers
 * read the current props through `latest`. Popups announce themselves through the layer context,
 * and while one is open the reader leaves Escape and the arrows to it.
 */
import { type CSSProperties, type ReactNode, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { Button } from '../../button/Button';
import { Kbd } from '../../display/Kbd';
import { isFindShortcut } from '../../find/findTarget';
import { hearsKeys } from '../../styling/hearsKeys';
import { mergeClasses } from '../../styling/mergeClasses';
import type { PageTheme } from '../../styling/pageTheme';
import { ParagraphFocus } from './ParagraphFocus';
import './reader.css';
import type { ReadingBlock } from '../text/readingBlocks';
import { FocusLayerContext } from '../readingContext';
import type { FocusVisitSummary } from '../service';
import { createVisitCounter, type VisitCounter } from './visitCounter';

export interface FocusReaderProps {
  theme: PageTheme;
  /** Made by `readingTypography`. */
  typography: CSSProperties;
  /** How much the other paragraphs fade, from 0 to 100. */
  dimming: number;
  /** What moves the focus besides the keys. */
  movesWith?: 'scroll' | 'pointer';
  /**
   * A function receives the blocks once they are known, for a start that depends on the text.
   */
  initialBlock: number | ((blocks: readonly ReadingBlock[]) => number);
  onExit: (reason: 'escape' | 'exit-button') => void;
  onFocusChange: (index: number, block: ReadingBlock) => void;
  /**
   * Called only when the selection holds text.
   */
  onCopy?: (text: string) => void;
  /** The reader goes away. Paragraphs may have come before the one in focus since it was told. */
  onVisitEnd: (summary: FocusVisitSummary, focusedIndex: number) => void;
  /** Stands beside the button that leaves the reader. */
  control?: ReactNode;
  /** Receives the place for toasts. */
  toastSlot?: (element: HTMLElement | null) => void;
  children: ReactNode;
}

const EDITABLE = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';

/**
 * Looks at the ancestors too, since a press inside editable content can have a nested element as
 * its target.
 */
const isEditable = (target: EventTarget | null) => target instanceof Element && target.closest(EDITABLE) !== null;

/** What a key press means to the reader. */
function onReaderKey(event: KeyboardEvent, { hasLayer, leave, step, counter }: ReaderKeys): void {
  const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
  const isPlain = !ctrlKey && !metaKey && !altKey;
  // The window keeps this one from the browser, and no find bar is here to take it.
  if (isFindShortcut(event) && !isEditable(event.target)) return counter.count('findAttempts');
  // Comes after the find shortcut, which would otherwise go uncounted because its event is already
  // prevented.
  if (event.defaultPrevented || hasLayer) return undefined;
  if (key === 'Escape') {
    event.preventDefault();
    return leave();
  }
  // Stands below Escape on purpose: Escape leaves the reader even from a field, while arrows and
  // letters there belong to the field.
  if (isEditable(event.target)) return undefined;
  if (isPlain && !shiftKey && (key === 'ArrowDown' || key === 'ArrowUp')) {
    event.preventDefault();
    return step(key === 'ArrowDown' ? 1 : -1);
  }
  // Keys that write have a name of one character, so `a` counts, also with Shift, and `Tab` or
  // `F5` does not.
  return isPlain && key.length === 1 ? counter.count('typingAttempts') : undefined;
}

interface ReaderKeys {
  hasLayer: boolean;
  leave: () => void;
  step: (direction: 1 | -1) => void;
  counter: VisitCounter;
}

/** A text in the whole window, one paragraph at a time. What it shows is drawn into it by its owner. */
export function FocusReader(props: FocusReaderProps) {
  const { theme, typography, dimming, movesWith = 'scroll', control, toastSlot, children } = props;
  const root = useRef<HTMLDivElement>(null);
  const scroller = useRef<HTMLDivElement>(null);
  const column = useRef<HTMLDivElement>(null);
  const paragraphs = useRef<ParagraphFocus>(undefined);
  // A ref and not state, because the key handlers need the number at once and nothing drawn
  // depends on it.
  const layers = useRef(0);
  // Renewed on each render, so the effect below can keep its listeners and still call the newest
  // callbacks.
  const latest = useRef(props);
  latest.current = props;
  // State and not a ref: the element exists only after the first commit, and the layers have to
  // render again to receive it.
  const [portalContainer, setPortalContainer] = useState<HTMLElement | null>(null);

  useLayoutEffect(() => {
    const [rootElement, scrollerElement, columnElement] = [root.current, scroller.current, column.current];
    if (!rootElement || !scrollerElement || !columnElement) return undefined;
    const counter = createVisitCounter();
    const focus = new ParagraphFocus({
      scroller: scrollerElement,
      column: columnElement,
      startAt(blocks) {
        const { initialBlock } = latest.current;
        return typeof initialBlock === 'number' ? initialBlock : initialBlock(blocks);
      },
      onChange(index, block, cause) {
        // The counter hears of the change before the owner does, so the owner's callback cannot
        // come in between.
        counter.focused(index, cause);
        latest.current.onFocusChange(index, block);
      },
    });
    paragraphs.current = focus;
    // There the keys for pages and for both ends do what they do everywhere.
    scrollerElement.focus({ preventScroll: true });

    const stop = new AbortController();
    const { signal } = stop;
    const keys = {
      leave: () => latest.current.onExit('escape'),
      step: (direction: 1 | -1) => focus.step(direction),
      counter,
    };
    // As it is when the key comes: what the key closes is gone when the others have heard it.
    let isCovered = false;
    let hasLayer = false;
    // Capturing on the window comes before the handlers further in. If Escape closes a popup, its
    // layer is already gone when the listener below runs, and without this earlier look the same
    // press would also leave the reader.
    window.addEventListener(
      'keydown',
      () => {
        counter.touch();
        const { activeElement, body } = document;
        // Focus on `body` means that nothing has it, so the reader still answers. Focus in another
        // element outside the root, such as one in the popup container, counts like an open layer.
        const isElsewhere = activeElement !== body && !rootElement.contains(activeElement);
        isCovered = !hearsKeys(rootElement);
        hasLayer = layers.current > 0 || isElsewhere;
      },
      { signal, capture: true },
    );
    window.addEventListener('keydown', (event) => !isCovered && onReaderKey(event, { ...keys, hasLayer }), { signal });
    scrollerElement.addEventListener('scroll', counter.touch, { signal, passive: true });
    columnElement.addEventListener(
      'pointermove',
      ({ target, buttons }) => {
        if (latest.current.movesWith !== 'pointer') return;
        counter.touch();
        // A pressed button means that text is being selected, and moving the focus would disturb
        // that.
        if (buttons === 0) focus.focusNode(target as Node);
      },
      { signal, passive: true },
    );
    rootElement.addEventListener(
      'copy',
      () => {
        counter.count('copies');
        const text = getSelection()?.toString() ?? '';
        if (text !== '') latest.current.onCopy?.(text);
      },
      { signal },
    );
    // The listeners go first, so nothing is counted while the reader closes. The summary is made
    // after `stop`, which means that `blockCount` and `index` must still be readable then.
    return () => {
      stop.abort();
      focus.stop();
      latest.current.onVisitEnd(counter.end(focus.blockCount), focus.index);
    };
  }, []);

  // Layout effects run before this one, so the paragraphs are already set up on the first pass.
  // Later passes only change the fading and leave the focus where it is.
  useEffect(() => paragraphs.current?.dim({ strength: dimming, scheme: theme.scheme }), [dimming, theme.scheme]);

  const layer = useMemo(
    () => ({
      portalContainer,
      // Returns the function that closes the layer. `isOpen` makes a second call harmless: with
      // two layers open, closing one twice would otherwise bring the count to 0 while the other is
      // still there.
      openLayer() {
        layers.current++;
        let isOpen = true;
        return () => {
          if (isOpen) layers.current--;
          isOpen = false;
        };
      },
    }),
    [portalContainer],
  );

  // The popup container stands beside the region and not in it, so it needs the theme's scope a
  // second time.
  return (
    <FocusLayerContext value={layer}>
      <div
        ref={root}
        role="region"
        aria-label="Text to read"
        data-qa-id="focus-reader"
        data-moves-with={movesWith}
        tabIndex={-1}
        {...theme.scope}
        className="theme-scope focus-reader absolute inset-0 flex flex-col bg-background text-foreground outline-hidden"
      >
        <div
          ref={scroller}
          data-slot="focus-reader-scroller"
          data-qa-id="focus-reader-scroller"
          tabIndex={-1}
          className="min-h-0 flex-1 overflow-y-auto outline-hidden [overflow-anchor:none] [scrollbar-gutter:stable_both-edges]"
        >
          <div
            ref={column}
            data-qa-id="focus-reader-content"
            style={typography}
            className="focus-reader-column chat-text mx-auto w-full px-6 py-[45vh]"
          >
            {children}
          </div>
        </div>
        {/* In a narrow window the buttons stand above the words. */}
        <div className="pointer-events-none absolute inset-x-2 top-0 h-20 bg-linear-to-b from-background from-55% to-transparent" />
        <div className="absolute top-5 right-[calc(24px+var(--window-controls-width,0px))] flex items-center gap-1 [app-region:no-drag]">
          {control}
          <ExitButton onExit={() => latest.current.onExit('exit-button')} />
        </div>
        <Hint {...(toastSlot && { toastSlot })} />
      </div>
      <div
        ref={setPortalContainer}
        data-qa-id="focus-reader-popups"
        {...theme.scope}
        className="theme-scope text-foreground"
      />
    </FocusLayerContext>
  );
}

const ExitButton = ({ onExit }: { onExit: () => void }) => (
  <Button
    variant="ghost"
    data-qa-id="focus-exit"
    aria-label="Exit reading"
    aria-keyshortcuts="Escape"
    className="font-normal text-muted-foreground hover:text-foreground"
    onClick={onExit}
  >
    Exit reading
    <Kbd aria-hidden>Esc</Kbd>
  </Button>
);

/**
 * Shared by the toast slot and the hint, so that both stand in the same spot. The hint shows only
 * while the slot is empty.
 */
const bottomClass = 'absolute inset-x-0 bottom-4 text-center';

/** The page fades out behind it. A toast takes its place. */
const Hint = ({ toastSlot }: Pick<FocusReaderProps, 'toastSlot'>) => (
  <div className="pointer-events-none absolute inset-x-0 bottom-0 h-22 bg-linear-to-b from-transparent to-background to-[56px]">
    <div
      ref={toastSlot}
      data-qa-id="focus-toast-slot"
      className={mergeClasses(bottomClass, 'peer pointer-events-auto flex justify-center empty:pointer-events-none')}
    />
    <p
      data-qa-id="focus-hint"
      className={mergeClasses(bottomClass, 'text-xs text-muted-foreground not-peer-empty:hidden')}
    >
      ↑ ↓ to move between paragraphs · Esc to exit
    </p>
  </div>
);
