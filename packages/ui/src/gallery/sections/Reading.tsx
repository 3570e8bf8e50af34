/*
 * Runs the reading feature on a sample text, with an in-memory stand for the settings it would
 * otherwise get from its host. The service is built once per mount and given a callback that shows
 * or hides the full-page reader. Opening goes from the service through that callback into React
 * state, which then mounts FocusTakeover over the page.
 */
import { useState } from 'react';
import { MarkdownView } from '../../markdown/MarkdownView';
import { FocusTakeover, ReadableText, ReadingContext, useReadingPlace } from '../../reading';
import { type ReadingPreferences, ReadingService } from '../../reading/service';
import { DEFAULT_READING_SETTINGS } from '../../themes';
import { Section } from '../Sheet';

const text = `## When a receiver does not answer

A message waits ten seconds for its answer. Without one it goes back into the queue with a time in the future.

The first pause lasts five minutes. Each further one is twice as long, up to four hours.

- A receiver that answers \`410\` is taken at its word.
- Its messages stop, and the owner gets a mail.
`;

const nothing = () => {};

/** Settings that last as long as the page, and presets that nobody keeps. */
function createSampleReading(showReader: (isShown: boolean) => void): ReadingService {
  // Replaced as a whole on each update and never changed in place, so a reader can tell by
  // reference whether anything changed.
  let state: ReadingPreferences = {
    settings: { ...DEFAULT_READING_SETTINGS, dimOtherParagraphs: true },
    appMode: 'light',
    presets: undefined,
  };
  const listeners = new Set<() => void>();
  const preferences = {
    // Returns the function that removes the listener again; void hides the boolean that delete
    // gives back.
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    get: () => state,
    async update(patch: Partial<ReadingPreferences['settings']>) {
      // Merges the patch over the current settings, leaving the other fields as they were. The new
      // state must be in place before the listeners run, since they call get to read it.
      state = { ...state, settings: { ...state.settings, ...patch } };
      for (const listener of listeners) listener();
    },
    presets: undefined,
  };
  const reports = {
    entered: async () => {},
    track: nothing,
    entryFailed: nothing,
    visitEnded: nothing,
    exited: nothing,
    settingsOpened: nothing,
    settingsChanged: nothing,
    noteSaved: nothing,
    noteReplyFinished: nothing,
    notePromptSent: nothing,
  };
  return new ReadingService({
    preferences,
    reports,
    // The same pair of ids is passed to useReadingPlace below; keep them equal so that both mean
    // one place.
    activePlace: () => ({ workSessionId: 'gallery', paneId: 'gallery' }),
    // Hands back a function that does nothing, as the caller expects a way to unsubscribe.
    onPlaceChange: () => nothing,
    isSecondaryWindow: () => false,
    openTakeover: async () => showReader(true),
    closeTakeover: async () => showReader(false),
    onTakeoverClosed: () => nothing,
    setAvailable: nothing,
  });
}

export function Reading() {
  const [isReading, setReading] = useState(false);
  // The initializer form builds the service on the first render and keeps it; a plain call would
  // make a new one, with fresh settings, every time.
  const [reading] = useState(() => createSampleReading(setReading));
  const place = useReadingPlace(reading, { workSessionId: 'gallery', paneId: 'gallery', chatId: null });
  return (
    <Section title="Reading">
      <ReadingContext value={place}>
        <ReadableText kind="file" hasText rail={{ qaId: 'gallery-rail', shortcut: undefined }}>
          <MarkdownView text={text} />
        </ReadableText>
      </ReadingContext>
      {isReading && (
        <div className="fixed inset-0 z-45">
          <FocusTakeover reading={reading} qaId="gallery" close={() => setReading(false)} />
        </div>
      )}
    </Section>
  );
}
