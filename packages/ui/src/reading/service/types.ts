/** A paragraph that is read. What it names besides the text's kind tells where to find that text in its pane. */
export type ReadingTarget = ReplyTarget | { kind: 'plan' | 'file'; block: number };

export interface ReplyTarget {
  kind: 'reply';
  messageId: string;
  /** Counts the blocks of the message's reading surfaces. */
  block: number;
}

export interface FocusEntryContext {
  blockCount: number;
  /** The text is still being written. */
  streaming: boolean;
}

/** What can be read in a pane. */
export interface FocusSource {
  workSessionId: string;
  paneId: string;
  kind: ReadingTarget['kind'];
  /** Whether there is something to read now. */
  available(): boolean;
  /** The paragraph nearest to the middle of the pane's view. */
  targetNearMiddle(): ReadingTarget | null;
  /** Scrolls the pane's own view. */
  reveal(target: ReadingTarget): void;
  entryContext(target: ReadingTarget): FocusEntryContext;
}

export type FocusEntrySource = 'shortcut' | 'action-bar' | 'rail';

export type FocusExitReason =
  | 'shortcut'
  | 'escape'
  | 'exit-button'
  | 'pane-closed'
  | 'session-switched'
  | 'window-closed'
  | 'other';

/** One visit to Focus. */
export interface FocusSession {
  /** Never used again in this window. */
  id: number;
  workSessionId: string;
  paneId: string;
  /** Where it began. */
  target: ReadingTarget;
  source: FocusEntrySource;
  startedAt: number;
}

/** What a reader tells of a visit when it goes away. */
export interface FocusVisitSummary {
  durationSeconds: number;
  activeSeconds: number;
  blockCount: number;
  blocksVisited: number;
  maxBlockPct: number;
  movesByKeys: number;
  movesByScroll: number;
  movesByPointer: number;
  copies: number;
  typingAttempts: number;
  findAttempts: number;
}

/** What lies above the text of the reader, such as menus. */
export interface FocusLayer {
  portalContainer: HTMLElement | null;
  /** The reader leaves its keys alone until the answer is called. */
  openLayer(): () => void;
}
