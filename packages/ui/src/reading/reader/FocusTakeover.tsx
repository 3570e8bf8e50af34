/*
 * Joins an open visit of the controller to FocusReader. FocusTakeover follows the current session
 * and mounts a Visit for it; the Visit holds the session while mounted and gives the controller
 * two elements, one for the pane's text and one for toasts. What the reader tells about focus and
 * the end of the visit goes back to the controller and the reports, so the pane can later be
 * scrolled to where reading stopped.
 */
import { use, useCallback, useEffect, useLayoutEffect, useMemo } from 'react';
import { effectiveReadingBackground } from '../../themes';
import { noteCopiedText } from '../text/copiedTexts';
import { FocusReader } from './FocusReader';
import type { ReadingBlock } from '../text/readingBlocks';
import { FocusLayerContext, useFocusSession } from '../readingContext';
import { readingThemeStyle, readingTypography } from '../settings/readingTheme';
import type { FocusController, FocusSession, ReadingService, ReplyTarget } from '../service';
import { ReadingSettingsPopover } from '../settings/ReadingSettingsPopover';
import { useReadingPreferences } from '../settings/useReadingPreferences';

const DIMMING = 75;

interface FocusTakeoverProps {
  close: () => void;
  reading: ReadingService;
  /** Begins the test ids. */
  qaId: string;
  /** How the blocks of the reader and the paragraphs of replies belong together. */
  replies?: {
    indexOf: (blocks: readonly ReadingBlock[], target: ReplyTarget) => number;
    targetOf: (block: ReadingBlock) => ReplyTarget | null;
  };
}

/** Shows the open visit in the whole window. The pane that it belongs to draws the text. */
export function FocusTakeover({ close, ...props }: FocusTakeoverProps) {
  const session = useFocusSession(props.reading);
  const isStale = session === null;
  useEffect(() => {
    if (isStale) close();
  }, [isStale, close]);
  // The key mounts a new Visit for another session id, so no hold or reader state passes from one
  // visit to the next.
  return session && <Visit key={session.id} {...props} session={session} />;
}

/** A click, a chord or a chosen command may open something. Reading on does not. */
function noteActions(reading: ReadingService): () => void {
  const stop = new AbortController();
  // Capture hears the event before an element in the page can stop it; the one signal takes both
  // listeners away.
  const options = { signal: stop.signal, capture: true };
  window.addEventListener('click', () => reading.noteAction(), options);
  window.addEventListener(
    'keydown',
    // Of a chord the page hears only the key that is held.
    ({ key, ctrlKey, metaKey, altKey }) => (key === 'Enter' || ctrlKey || metaKey || altKey) && reading.noteAction(),
    options,
  );
  return () => stop.abort();
}

type VisitProps = Omit<FocusTakeoverProps, 'close'> & { session: FocusSession };

function Visit({ reading, qaId, replies, session: { id, target } }: VisitProps) {
  const { focus, reports } = reading;
  const { settings, appMode } = useReadingPreferences(reading);
  const background = effectiveReadingBackground(settings, appMode);
  const theme = useMemo(() => readingThemeStyle(background), [background]);
  // Unmounting gives the hold back, and a microtask later the controller ends the visit unless
  // another hold was taken.
  useEffect(() => focus.hold(id), [focus, id]);
  useEffect(() => noteActions(reading), [reading]);
  // Must stay the same function between renders: React calls a changed ref with null and then the
  // element, and the controller would notify its listeners both times.
  const setContainer = useCallback((element: HTMLElement | null) => focus.setContainer(element), [focus]);
  const setToastSlot = useCallback((element: HTMLElement | null) => focus.setToastSlot(element), [focus]);
  return (
    <FocusReader
      theme={theme}
      typography={readingTypography(settings)}
      dimming={settings.dimOtherParagraphs ? DIMMING : 0}
      initialBlock={(blocks) =>
        target.kind === 'reply' ? (replies?.indexOf(blocks, target) ?? target.block) : target.block
      }
      onExit={(reason) => void focus.exit(reason)}
      onFocusChange={(index, block) => {
        // A reply block without a target leaves the last known place as it was.
        const focused = target.kind === 'reply' ? replies?.targetOf(block) : { ...target, block: index };
        if (focused) focus.focusedBlock(focused);
      }}
      onCopy={(text) => noteCopiedText(text, target.kind)}
      onVisitEnd={(summary, block) => {
        reports.visitEnded(summary);
        // Paragraphs added above shift the index without a focus change, so the final index is
        // stored once more; -1 means there was no text.
        if (target.kind !== 'reply' && block >= 0) focus.focusedBlock({ ...target, block });
      }}
      control={<ReadingSettingsPopover reading={reading} qaId={`${qaId}-reading-focus`} />}
      toastSlot={setToastSlot}
    >
      <ShareLayer focus={focus} />
      <div ref={setContainer} data-qa-id={`${qaId}-focus-content`} data-focus-target={target.kind} />
    </FocusReader>
  );
}

/** Hands the reader's layer to the pane that draws the text. */
function ShareLayer({ focus }: { focus: FocusController }) {
  // The context comes from FocusReader, so this has to be read in a child of it and not in Visit.
  const layer = use(FocusLayerContext);
  useLayoutEffect(() => {
    focus.setLayer(layer);
    return () => focus.setLayer(null);
  }, [focus, layer]);
  return null;
}
