import { createValue } from '@vorn/kernel';
import { useKernel } from '@vorn/kernel/react';
import { chordLabel, type Platform } from '@vorn/kernel/keys';
import { useCallback, useMemo, useSyncExternalStore } from 'react';
import { numberedPlaces, pickNumbered } from './steps';

/** Short presses are the beginning of a shortcut that the person knows. */
const HOLD_MS = 150;
const HIDDEN_ATTRIBUTE = 'data-shortcut-hints-hidden';
const MODIFIER_KEYS = ['Meta', 'Control', 'Alt', 'Shift'];

/** The held modifiers as they stand before the key in a canonical chord; empty while nothing is to be shown. */
const held = createValue('');

const modifiersOf = ({ ctrlKey, altKey, shiftKey, metaKey }: KeyboardEvent) =>
  [ctrlKey && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift', metaKey && 'Meta'].filter(Boolean).join('+');

function watchModifiers(): () => void {
  let showTimer: ReturnType<typeof setTimeout> | undefined;
  let clearTimer: ReturnType<typeof setTimeout> | undefined;
  const { documentElement } = document;

  const show = (modifiers: string) => {
    clearTimeout(clearTimer);
    documentElement.removeAttribute(HIDDEN_ATTRIBUTE);
    held.set(modifiers);
  };
  const hide = () => {
    clearTimeout(showTimer);
    if (held.get() === '') return;
    // The badges go at once; what they covered comes back a moment later, without their labels changing first.
    documentElement.setAttribute(HIDDEN_ATTRIBUTE, '');
    clearTimeout(clearTimer);
    clearTimer = setTimeout(() => held.set(''));
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.repeat) return;
    if (!MODIFIER_KEYS.includes(event.key)) return hide();
    const modifiers = modifiersOf(event);
    const isShown = held.get() !== '' && !documentElement.hasAttribute(HIDDEN_ATTRIBUTE);
    clearTimeout(showTimer);
    if (isShown) show(modifiers);
    else showTimer = setTimeout(() => show(modifiers), HOLD_MS);
  };

  const ended = new AbortController();
  const { signal } = ended;
  window.addEventListener('keydown', onKeyDown, { signal, capture: true });
  // Of a chord that runs a command, the page hears only that its keys are let go.
  window.addEventListener('keyup', hide, { signal, capture: true });
  window.addEventListener('blur', hide, { signal });
  return () => {
    ended.abort();
    clearTimeout(showTimer);
    clearTimeout(clearTimer);
    held.set('');
  };
}

let watchers = 0;
let stopWatching = () => {};

function subscribeShortcutHints(listener: () => void): () => void {
  const end = held.subscribe(listener);
  if (watchers++ === 0) stopWatching = watchModifiers();
  return () => {
    end();
    if (--watchers === 0) stopWatching();
  };
}

/** The chords of the nine commands of a series, by rising digit. */
type SeriesChords = readonly (readonly string[])[];

/** The labels by id: of the first eight ids and of the last one, as far as their keys have just these modifiers. */
export function shortcutHintLabels(
  ids: readonly string[],
  modifiers: string,
  chords: SeriesChords,
  platform: Platform,
): ReadonlyMap<string, string> {
  const labels = new Map<string, string>();
  if (modifiers === '') return labels;
  chords.forEach((ofCommand, index) => {
    const id = pickNumbered(ids, index + 1);
    const chord = ofCommand.find((text) => text.slice(0, text.lastIndexOf('+')) === modifiers);
    const label = chordLabel(chord, platform);
    if (id !== undefined && !labels.has(id) && label) labels.set(id, label);
  });
  return labels;
}

const NO_LABELS: ReadonlyMap<string, string> = new Map();

/** The keys that lead to each of the ids, while the person holds their modifiers. */
export function useShortcutHintLabels(
  series: 'pane' | 'work-session',
  ids: readonly string[],
): ReadonlyMap<string, string> {
  const { keyboard } = useKernel();
  const { platform } = keyboard;
  // One text, so that nothing is drawn again for modifiers that lead nowhere.
  const shown = useSyncExternalStore(
    useCallback(
      (listener: () => void) => {
        const stopHints = subscribeShortcutHints(listener);
        const stopKeyboard = keyboard.subscribe(listener);
        return () => {
          stopHints();
          void stopKeyboard();
        };
      },
      [keyboard],
    ),
    () => {
      const modifiers = held.get();
      if (modifiers === '') return '';
      const { byCommand } = keyboard.resolution();
      const chords = numberedPlaces.map((place) => byCommand[`vorn.work-sessions/${series}-${place}`] ?? []);
      const leadsSomewhere = shortcutHintLabels(ids, modifiers, chords, platform).size > 0;
      return leadsSomewhere ? JSON.stringify([modifiers, chords]) : '';
    },
  );
  return useMemo(() => {
    if (shown === '') return NO_LABELS;
    const [modifiers, chords] = JSON.parse(shown) as [string, string[][]];
    return shortcutHintLabels(ids, modifiers, chords, platform);
  }, [shown, ids, platform]);
}
