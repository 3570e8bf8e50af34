// What the view of a guest in a window's page and the guest itself tell each other, over a port of its own.

export const GUEST_CHANNEL = 'shell:guest';

export interface GuestOpening {
  url: string;
  /** Device pixels for each pixel of the window's page. */
  pixelRatio: number;
  /** Where the page was when another guest showed it. */
  scrolled?: ScrollPosition | undefined;
  /** What the page is for. A page that has been opened for the same, in whatever window, goes on here as it is. */
  purpose: string;
}

/** How far a page is scrolled, in its own pixels. */
export interface ScrollPosition {
  left: number;
  top: number;
}

// Positions and sizes in the view are in device pixels: the window may be zoomed while the guest is there.

export type ViewMessage =
  | ({ kind: 'size' } & ViewSize)
  /** Nobody looks at it: the page goes on without pictures. */
  | { kind: 'shown'; isShown: boolean }
  /** The picture of this number is on the screen, or never will be. */
  | { kind: 'drawn'; number: number }
  | MouseMessage
  | KeyMessage
  /** A text on its way through an input method, and the selection in it. */
  | { kind: 'composition'; text: string; start: number; end: number }
  | { kind: 'text'; text: string }
  | { kind: 'paste'; content: ClipboardContent; files: readonly PastedFile[] }
  | DropMessage
  /** What is selected anywhere on the screen, for the middle button. */
  | { kind: 'selection'; text: string }
  | { kind: 'chosen'; value: FieldValue }
  | { kind: 'reload' }
  /** Nobody wants the page any more. Where a view ends without a word, its window has closed, and another one may come. */
  | { kind: 'end' };

export interface ViewSize {
  width: number;
  height: number;
  /** Device pixels for each pixel of the window's page, and so for each of the guest's, where that is not zoomed itself. */
  pixelRatio: number;
}

export interface MouseMessage {
  kind: 'mouse';
  type: 'mousePressed' | 'mouseReleased' | 'mouseMoved' | 'mouseWheel';
  x: number;
  y: number;
  button: 'none' | 'left' | 'middle' | 'right' | 'back' | 'forward';
  buttons: number;
  clickCount: number;
  modifiers: number;
  deltaX?: number;
  deltaY?: number;
  /** Where the view lies in the window's page, in that page's own pixels, and how many device pixels one of them has. */
  view: { left: number; top: number; pixelRatio: number };
}

export interface KeyMessage {
  kind: 'key';
  type: 'keyDown' | 'keyUp';
  key: string;
  code: string;
  keyCode: number;
  location: number;
  isRepeat: boolean;
  modifiers: number;
  /** What the key writes; empty for keys that write nothing. */
  text: string;
}

export interface DropMessage {
  kind: 'drop';
  x: number;
  y: number;
  modifiers: number;
  content: ClipboardContent;
  /** Where they lie on the disk. */
  files: readonly string[];
}

/** A picture, or a copied file. */
export interface PastedFile {
  name: string;
  type: string;
  bytes: Uint8Array<ArrayBuffer>;
}

/** What would be lost with a page, though it can be loaded again: nothing, a game or a drawing perhaps, or words. */
export type Loss = 0 | 1 | 2;

export interface ClipboardContent {
  text: string;
  html: string;
}

/** A field whose choices the browser shows in a window of its own, which no picture holds. */
export interface FieldDescription {
  /** Its place in the page, as that tells it, or in the view, as the view is told. */
  box: { x: number; y: number; width: number; height: number };
  /** `select`, or the type of an input field. */
  type: string;
  value: string;
  /** Minimum, maximum and step of a date or time. */
  limits: Record<string, string>;
  options: readonly FieldOption[];
}

/** What a page suggests for a field in which the person writes; nothing when the field has been left. */
export interface Suggestions {
  box: FieldDescription['box'];
  options: readonly { value: string; label: string }[];
}

export interface FieldOption {
  label: string;
  group: string;
  isSelected: boolean;
  isDisabled: boolean;
}

/** The text of an input field, or the index of the chosen option. */
export type FieldValue = string | number;

export type GuestMessage =
  /** There is a page now. The number is by which the main process finds the guest. */
  | { kind: 'ready'; id: number }
  | { kind: 'picture'; number: number; bytes: Uint8Array<ArrayBuffer> }
  | { kind: 'title'; title: string }
  | { kind: 'scrolled'; position: ScrollPosition }
  | { kind: 'cursor'; cursor: string }
  | { kind: 'tooltip'; text: string }
  /** The page has let a key pass that may mean something to the program. */
  | { kind: 'unused-key'; chord: string }
  | { kind: 'copied'; content: ClipboardContent }
  | { kind: 'selected'; text: string }
  | { kind: 'field'; field: FieldDescription }
  | { kind: 'suggestions'; suggestions: Suggestions }
  /** The page's process has ended. `reload` brings it back. */
  | { kind: 'crashed' }
  | { kind: 'loss'; loss: Loss }
  /** Another view shows the page now. */
  | { kind: 'moved' }
  | { kind: 'failed'; message: string };
