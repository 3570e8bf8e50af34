import type { OverlayProps } from '@vorn/plugin-shell/contracts';
import {
  FocusReader,
  readingThemeStyle,
  readingTypography,
  useFocusSession,
  useReadingPreferences,
} from '@vorn/ui/reading';
import type { FocusSession, ReadingService } from '@vorn/ui/reading/service';
import { effectiveReadingBackground } from '@vorn/ui/themes';
import { useCallback, useEffect, useMemo } from 'react';
import { blockIndexForReplyTarget, replyTargetOfBlock } from './replyBlocks';

const DIMMING = 75;

/** Shows the open visit to a reply or a plan. The pane that it belongs to draws the text. */
export function ChatFocusTakeover({ close, reading }: OverlayProps & { reading: ReadingService }) {
  const session = useFocusSession(reading);
  const isStale = session === null;
  useEffect(() => {
    if (isStale) close();
  }, [isStale, close]);
  return session && <Reader key={session.id} {...{ reading, session }} />;
}

function Reader({ reading, session: { id, target } }: { reading: ReadingService; session: FocusSession }) {
  const { focus, reports } = reading;
  const { settings, appMode } = useReadingPreferences(reading);
  const background = effectiveReadingBackground(settings, appMode);
  const theme = useMemo(() => readingThemeStyle(background), [background]);
  useEffect(() => focus.hold(id), [focus, id]);
  const setContainer = useCallback((element: HTMLElement | null) => focus.setContainer(element), [focus]);
  const setToastSlot = useCallback((element: HTMLElement | null) => focus.setToastSlot(element), [focus]);
  return (
    <FocusReader
      theme={theme}
      typography={readingTypography(settings)}
      dimming={settings.dimOtherParagraphs ? DIMMING : 0}
      initialBlock={target.kind === 'reply' ? (blocks) => blockIndexForReplyTarget(blocks, target) : target.block}
      onExit={(reason) => void focus.exit(reason)}
      onFocusChange={(index, block) => {
        const focused = target.kind === 'reply' ? replyTargetOfBlock(block) : { ...target, block: index };
        if (focused) focus.focusedBlock(focused);
      }}
      onVisitEnd={(summary) => reports.visitEnded(summary)}
      toastSlot={setToastSlot}
    >
      <div ref={setContainer} data-qa-id="chat-focus-content" data-focus-target={target.kind} />
    </FocusReader>
  );
}
