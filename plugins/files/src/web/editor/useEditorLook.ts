import { useDomainState } from '@vorn/kernel/react';
import { themeObject } from '@vorn/plugin-shell/contracts';
import { defaultAppearance, effectiveTheme } from '@vorn/ui/themes';
import { useCallback, useMemo, useSyncExternalStore } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';
import { PIECE_LOOK } from './cutLongLines';
import { LONGEST_WHOLE_LINE } from './longLines';
import type { SearchInView } from './useFind';

const LOOK = `
  :host {
    --diffs-font-size: 0.75rem;
    --diffs-line-height: 1.125rem;
    --diffs-font-family: var(--font-mono);
    --diffs-fg-number-override: var(--text-muted);
    --diffs-bg: transparent;
    --diffs-bg-search-match-override: var(--found-fill);
    --diffs-fg-search-match-override: var(--text-marked);
    --diffs-bg-search-match-current-override: var(--info);
    --diffs-fg-search-match-current-override: var(--background);
    color: var(--foreground);
    background-color: transparent;
    font-variant-ligatures: none;
  }
  pre, code, [data-gutter] { background-color: transparent; }
  [data-overflow=scroll] [data-gutter] { background-color: var(--background); }
  code { padding-block: 4px; }
  [data-overflow=wrap] code { overflow: clip; }
  :host([data-search-panel-overlay]) { --diffs-bg: var(--popover); }
  /* The search would reach out of a narrow pane, with its button to close it. Enter leads to the next word there. */
  @container search-panel (width < 282px) {
    [data-editor-widget] { --diffs-search-panel-padding: 4px; box-sizing: border-box; width: calc(100% - 12px); min-width: 0; }
    [data-search-grid] { --diffs-search-panel-column-gap: 2px; }
    [data-mode=replace] [data-search-nav] { display: none; }
  }
  /* A line that is typed in has the colours of its words alone. So it has from the start, or they would grow thin. */
  [data-line] span { font-weight: inherit !important; font-style: inherit !important; text-decoration: inherit !important; }
  /* The editor draws the selection itself, below its words. */
  [data-selection-range] { background: linear-gradient(var(--selected-fill) 0 0) var(--background) !important; }
  ::selection { color: var(--text-marked); }
  [contenteditable=false] ~ [data-editor-overlay] [data-caret] { display: none; }
  [data-editor-active-line] { --diffs-computed-editor-active-line-bg: var(--state-hover); }
  [data-column-number][data-editor-active-line] { color: var(--foreground); }
  ${PIECE_LOOK}
`;

const RIGHT_TO_LEFT_LETTER = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

/**
 * The editor takes every line to run from left to right. Where one does not, only the browser knows the caret's place in it.
 * Of several carets the browser knows the last alone.
 */
const BROWSER_SELECTION = `
  [data-content] { caret-color: var(--foreground) !important; }
  [data-editor-overlay]:not(:has([data-caret] ~ [data-caret])) :is([data-caret], [data-selection-range]) {
    visibility: hidden !important;
  }
  ::selection { background-color: var(--selected-fill) !important; }
`;

const LAYOUT = { paddingTop: 0, paddingBottom: 0, gap: 0 };

/** What is drawn, or a text that comes back moves when its lines are measured. */
const METRICS = { lineHeight: 18, diffHeaderHeight: 0, spacing: 0, paddingTop: 4, paddingBottom: 4 };

function hasEndlessLine(text: string): boolean {
  for (let start = 0, end = 0; end >= 0; start = end + 1) {
    end = text.indexOf('\n', start);
    if ((end < 0 ? text.length : end) - start > LONGEST_WHOLE_LINE) return true;
  }
  return false;
}

const plain = effectiveTheme(defaultAppearance, 'light');

export const useEditorTheme = (): { mode: 'light' | 'dark'; codeTheme: string } =>
  useDomainState(
    themeObject,
    ({ mode, codeTheme }) => ({ mode, codeTheme }),
    (one, other) => one.mode === other.mode && one.codeTheme === other.codeTheme,
  ) ?? { mode: 'light', codeTheme: plain.codeTheme };

/** How the view draws a file's text. Lines without end are broken. */
export function useEditorLook(
  controller: FileDocumentController,
  name: string,
  { editable, search }: { editable: boolean; search: SearchInView },
) {
  const { mode, codeTheme } = useEditorTheme();
  const subscribe = useCallback((onChange: () => void) => controller.subscribe(onChange), [controller]);
  const wraps = !useSyncExternalStore(subscribe, () => hasEndlessLine(controller.getState().draft));
  const runsBothWays = useSyncExternalStore(subscribe, () => RIGHT_TO_LEFT_LETTER.test(controller.getState().draft));
  return useMemo(
    () => ({
      disableFileHeader: true,
      // Else a click right after the wheel is lost, and what is typed then comes where the caret was.
      pointerEventsOnScroll: true,
      overflow: wraps ? ('wrap' as const) : ('scroll' as const),
      preferredHighlighter: 'shiki-js' as const,
      theme: codeTheme as never,
      themeType: mode,
      unsafeCSS: runsBothWays ? LOOK + BROWSER_SELECTION : LOOK,
      // The search lies over the text, and the first lines can come out from under it.
      layout: { ...LAYOUT, paddingTop: search.height },
      onSearchStateChange: search.onChange,
      itemMetrics: METRICS,
      // The editor keeps the name that the file had when it was opened.
      onPostRender(container: HTMLElement) {
        const text = container.shadowRoot?.querySelector<HTMLElement>('[role="textbox"]');
        if (!text) return;
        text.ariaLabel = name;
        // The editor knows no text that is only read.
        text.contentEditable = String(editable);
        text.ariaReadOnly = String(!editable);
        text.tabIndex = 0;
      },
    }),
    [mode, codeTheme, wraps, runsBothWays, name, editable, search.height, search.onChange],
  );
}
