import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { PageThemeContext } from '../../styling/pageTheme';
import { effectiveReadingBackground } from '../../themes';
import {
  FocusLayerContext,
  type ReadingPlace,
  useFocusContainer,
  useFocusSession,
  useFocusValue,
} from '../readingContext';
import { readingThemeStyle } from '../settings/readingTheme';
import type { FocusSession, ReadingService } from '../service';
import { useReadingPreferences } from '../settings/useReadingPreferences';

interface FocusPortalProps {
  place: ReadingPlace;
  /** Which kind of text of the pane it is. */
  kind: FocusSession['target']['kind'];
  children: (session: FocusSession) => ReactNode;
}

/** Draws the text of a pane in the reader while it is read there. */
export function FocusPortal({ place: { reading, paneId }, kind, children }: FocusPortalProps) {
  const session = useFocusSession(reading);
  const container = useFocusContainer(reading);
  if (!container || session?.paneId !== paneId || session.target.kind !== kind) return null;
  return createPortal(<PageTheme reading={reading}>{children(session)}</PageTheme>, container);
}

/** What is drawn through a portal has the contexts of its pane, not those of the reader. */
function PageTheme({ reading, children }: { reading: ReadingService; children: ReactNode }) {
  const { settings, appMode } = useReadingPreferences(reading);
  const theme = readingThemeStyle(effectiveReadingBackground(settings, appMode));
  const layer = useFocusValue(reading, (focus) => focus.layer);
  return (
    <PageThemeContext value={theme}>
      <FocusLayerContext value={layer}>{children}</FocusLayerContext>
    </PageThemeContext>
  );
}
