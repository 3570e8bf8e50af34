/*
 * Holds the look that diffs share, in the forms the diff library takes it: custom properties set
 * on the element from outside, a style sheet handed in with the options, and row sizes as plain
 * numbers. A theme goes through diffOptions, which joins it to the fixed settings and the style
 * sheet; the other values are constants. The sizes must agree with what the styles really draw, as
 * rows are placed by them before they are drawn.
 */
import type { BaseDiffOptions, VirtualFileMetrics } from '@pierre/diffs';
import type { CSSProperties } from 'react';

/**
 * DiffView takes these two as its own props and builds new options only when one of them changes.
 */
export interface DiffTheme {
  /** Id of the code-highlight theme. */
  codeTheme: string;
  /**
   * Handed on as themeType, apart from codeTheme. Nothing here checks that the two fit together,
   * so the caller has to change them as a pair.
   */
  mode: 'light' | 'dark';
}

/** The colours and sizes of the page around a diff, which draws itself in a shadow root. */
export const diffStyle = {
  '--diffs-font-family': 'var(--font-mono)',
  '--diffs-header-font-family': 'var(--font-sans)',
  '--diffs-font-size': 'var(--text-2xs)',
  '--diffs-line-height': 'var(--text-2xs--line-height)',
  '--diffs-gap-block': '0px',
  '--diffs-gap-style': 'none',
  '--diffs-scrollbar-gutter-override': '0px',
  '--diffs-min-number-column-width': '3ch',
  '--diffs-addition-color-override': 'var(--success)',
  '--diffs-deletion-color-override': 'var(--destructive)',
  '--diffs-fg-number-override': 'var(--text-muted-tinted)',
  '--diffs-fg-number-addition-override': 'var(--text-muted-tinted)',
  '--diffs-fg-number-deletion-override': 'var(--text-muted-tinted)',
} as CSSProperties;

/**
 * In pixels, for both the style sheet and diffMetrics. Ten unwrapped lines of 16 and one separator
 * come to 184; were the two to differ, every separator would shift the rows after it from their
 * expected place.
 */
const SEPARATOR_HEIGHT = 24;

/**
 * Goes in through unsafeCSS, since the page's own rules don't reach into a shadow root, while its
 * custom properties do. The box of 1ch shows just the first character of each content: a blank
 * with bars, "+" or "-" with classic indicators, whose longer selectors outrank the plain ones.
 * The doubled separator-wrapper attribute likewise only adds weight. The 3.6em stand twice, as the
 * button's column and as the padding without a button, so that the text starts at the same place;
 * change them together.
 */
const looks = `
  :host, [data-diff], [data-file] {
    --diffs-bg: var(--background) !important;
  }
  [data-line-type='change-addition'] {
    --diffs-computed-diff-line-bg: var(--line-added);
  }
  [data-line-type='change-deletion'] {
    --diffs-computed-diff-line-bg: var(--line-removed);
  }
  /* A screen reader knows no colours, and leaves out another text for nothing. Of this only the first sign is seen. */
  [data-content] > [data-line-type^='change-']::before {
    position: absolute;
    top: 0;
    left: 0;
    width: 1ch;
    overflow: hidden;
    white-space: pre;
  }
  [data-content] > [data-line-type='change-addition']::before {
    content: ' Added ';
  }
  [data-content] > [data-line-type='change-deletion']::before {
    content: ' Removed ';
  }
  [data-indicators='classic'] [data-content] > [data-line-type='change-addition']::before {
    content: '+Added ';
  }
  [data-indicators='classic'] [data-content] > [data-line-type='change-deletion']::before {
    content: '-Removed ';
  }
  /* The numbers of a whole block stand before its code. Drawn, they are seen and not read. */
  [data-column-number]::after {
    display: inline-block;
    min-width: var(--diffs-min-number-column-width);
    content: attr(data-column-number) / '';
  }
  [data-disable-line-numbers] [data-column-number]::after {
    display: none;
  }
  [data-line-number-content] {
    display: none;
  }
  :is([data-column-number], [data-gutter-buffer]) {
    padding-left: 1ch;
  }
  [data-separator='line-info-basic'] {
    height: ${SEPARATOR_HEIGHT}px;
    background: var(--state-hover);
    color: var(--text-muted-tinted);
  }
  [data-separator='line-info-basic'] [data-separator-wrapper][data-separator-wrapper] {
    grid-template: 100% / 3.6em auto;
    background: none;
  }
  [data-separator='line-info-basic'] :is([data-separator-content], [data-expand-button]) {
    border: none !important;
    background: none !important;
    color: inherit;
  }
  [data-expand-button] {
    outline: none;
  }
  [data-expand-button]:focus-visible {
    outline: 2px solid var(--ring);
    outline-offset: -2px;
  }
  [data-separator='line-info-basic'] [data-separator-content] {
    padding: 0;
  }
  /* Without a button before it. */
  [data-separator='line-info-basic'] [data-separator-content]:first-child {
    padding-left: 3.6em;
  }
`;

/** What all diffs of the program share: one column, bars beside changed lines, no marks inside a line. */
export const diffOptions = ({ codeTheme, mode }: DiffTheme) =>
  ({
    theme: codeTheme,
    themeType: mode,
    diffStyle: 'unified',
    diffIndicators: 'bars',
    hunkSeparators: 'line-info-basic',
    lineDiffType: 'none',
    overflow: 'wrap',
    preferredHighlighter: 'shiki-js',
    tokenizeMaxLineLength: 1000,
    unsafeCSS: looks,
  }) satisfies BaseDiffOptions;

/** What a row measures before it is drawn. */
export const diffMetrics: VirtualFileMetrics = {
  hunkLineCount: 50,
  lineHeight: 16,
  diffHeaderHeight: 36,
  hunkSeparatorHeight: SEPARATOR_HEIGHT,
  spacing: 0,
};
