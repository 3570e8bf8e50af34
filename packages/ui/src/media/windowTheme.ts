import { useSyncExternalStore } from 'react';
import { themeStyleId } from '../appearance/applyTheme';
import type { PageTheme } from '../styling/pageTheme';

/** Counts the changes of the window's theme, from the first question on. */
let revision = 0;
let isWatching = false;
const listeners = new Set<() => void>();

function announceChange(): void {
  revision++;
  for (const listener of listeners) listener();
}

function watchTheme(): void {
  if (isWatching) return;
  isWatching = true;
  const observer = new MutationObserver(announceChange);
  observer.observe(document.documentElement, { attributeFilter: ['data-theme', 'style'] });
  const tokens = document.getElementById(themeStyleId);
  if (tokens) observer.observe(tokens, { childList: true, characterData: true, subtree: true });
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export const isDarkTheme = (): boolean => document.documentElement.dataset['theme'] === 'dark';

/** Wraps a reader of the window's colours: it reads anew after the theme changed, and answers the same object until then. */
export function onceForTheme<Value>(read: () => Value): () => Value {
  let known: { revision: number; key: string; value: Value } | undefined;
  return () => {
    watchTheme();
    if (known?.revision === revision) return known.value;
    const value = read();
    const key = JSON.stringify(value);
    known = { revision, key, value: known?.key === key ? known.value : value };
    return known.value;
  };
}

/** What a reader made by `onceForTheme` answers, now and after each change of the theme. */
export const useThemeValue = <Value>(read: () => Value): Value => useSyncExternalStore(subscribe, read);

type Rgb = readonly [red: number, green: number, blue: number];

let pixel: OffscreenCanvasRenderingContext2D | null | undefined;

/** A colour as it is seen on another one. Translucent colours and `color-mix()` are worked out by the browser. */
function paint(colors: readonly string[]): Rgb {
  pixel ??= new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });
  if (!pixel) return [0, 0, 0];
  for (const color of colors) {
    pixel.fillStyle = color;
    pixel.fillRect(0, 0, 1, 1);
  }
  const [red = 0, green = 0, blue = 0] = pixel.getImageData(0, 0, 1, 1).data;
  return [red, green, blue];
}

const toHex = (color: Rgb): string => `#${color.map((part) => part.toString(16).padStart(2, '0')).join('')}`;

/** Reads colours by the names of their variables, each as it is seen on the pane, or on a page with its own theme. */
export function readOpaqueColors<Name extends string>(names: readonly Name[], page?: PageTheme): Record<Name, string> {
  const probe = document.createElement('span');
  if (page) {
    probe.className = 'theme-scope';
    probe.dataset['theme'] = page.scheme;
    for (const [name, value] of Object.entries(page.scope.style)) probe.style.setProperty(name, String(value));
  }
  // Beside the body it would have the styles of the whole page worked out anew.
  document.body.append(probe);
  const computed = (name: string) => {
    probe.style.color = `var(--${name})`;
    return getComputedStyle(probe).color;
  };
  const pane = computed('background');
  const colors = names.map((name) => [name, toHex(paint([pane, computed(name)]))]);
  probe.remove();
  return Object.fromEntries(colors) as Record<Name, string>;
}

/** Mixes two colours of the form `#rrggbb`. */
export function mixColors(color: string, ground: string, share: number): string {
  const parts = (text: string) => [1, 3, 5].map((at) => Number.parseInt(text.slice(at, at + 2), 16));
  const below = parts(ground);
  const [red = 0, green = 0, blue = 0] = parts(color).map((part, index) =>
    Math.round(part * share + (below[index] ?? 0) * (1 - share)),
  );
  return toHex([red, green, blue]);
}

/** The colours of a chart's series, in their order. */
export const chartColors = (isDark: boolean): readonly string[] =>
  isDark
    ? ['#60a5fa', '#fb923c', '#34d399', '#facc15', '#f472b6', '#a78bfa']
    : ['#2563eb', '#ea580c', '#059669', '#ca8a04', '#db2777', '#7c3aed'];
