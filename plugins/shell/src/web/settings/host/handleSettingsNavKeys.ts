/*
 * Moves the focus on arrow keys, Home and End, looking the entries up in the DOM at each key
 * press, so their order is the one shown.
 */
import type { KeyboardEvent } from 'react';

const KEYS = ['ArrowDown', 'ArrowUp', 'Home', 'End'];

/** Moves the focus between the search field and the entries below it. */
export function handleSettingsNavKeys(event: KeyboardEvent<HTMLElement>): void {
  const { key, currentTarget, target } = event;
  if (!KEYS.includes(key)) return;
  const entries = [...currentTarget.querySelectorAll<HTMLElement>('[data-settings-nav-item]')];
  const field = currentTarget.querySelector<HTMLElement>('[data-settings-search]');
  const isInField = target === field;
  if (entries.length === 0 || (isInField && (key === 'Home' || key === 'End'))) return;
  event.preventDefault();
  // In the field this is -1: ArrowDown goes to entry 0 and ArrowUp stays. Of 5 entries, ArrowDown
  // on index 4 stays there.
  const index = entries.findIndex((entry) => entry.contains(target as Node));
  const next = {
    Home: entries[0],
    End: entries.at(-1),
    ArrowDown: entries[Math.min(index + 1, entries.length - 1)],
    ArrowUp: index > 0 ? entries[index - 1] : field,
  }[key];
  next?.focus();
}
