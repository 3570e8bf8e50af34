import type { CodeView, CodeViewItem, DiffsHighlighter } from '@pierre/diffs';

// All that the program uses of the diff library for which that has no door. After an update the test beside this file
// names what is gone.

export type ListedFile = NonNullable<ReturnType<CodeView['idToItem']['get']>>;

/** How many lines of each gap between hunks are shown, from its start and from its end. */
export type Expansions = Map<number, { fromStart: number; fromEnd: number }>;

interface ViewInsides {
  /** Makes all that a file needs in the list. */
  createItem(file: CodeViewItem<undefined>, index: number, top: number): ListedFile;
  /** What is drawn above and below the view after a jump, and above it in a list that is short. */
  getFitPerfectlyOverscroll(): number;
  search: {
    state: { current: { lineNumber: number; startCharacter: number; endCharacter: number } | undefined };
    closeInPlace(): void;
    /** Has the search follow the keyboard from one text to another. */
    syncFocus(): void;
  };
}

interface DiffInsides {
  /** What the next drawing opens. */
  pendingExpandedHunks: Expansions | undefined;
  hunksRenderer: { getExpandedHunksMap(): Expansions };
}

interface Grammar {
  /** What it has made of a pattern is kept. */
  createOnigScanner(patterns: string[]): { findNextMatchSync(text: string, start: number, options: number): unknown };
  tokenizeLine2(line: string, before: unknown, limitMs: number): { ruleStack: unknown };
}

export const insidesOfView = (view: CodeView) => view as unknown as ViewInsides;

export const insidesOfDiff = ({ instance }: Extract<ListedFile, { type: 'diff' }>) =>
  instance as unknown as DiffInsides;

/** The part of the highlighter that goes through a text line by line. */
export const grammarOf = (highlighter: DiffsHighlighter, language: string): Grammar | undefined =>
  (highlighter as { raw?: { getLanguage(name: string): Grammar } }).raw?.getLanguage(language);
