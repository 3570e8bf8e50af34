// What the script in every frame of a window tells the main process.
import type { ContextMenuRequest } from '../DesktopShell';
import type { ClipboardContent, FieldDescription, FieldValue, ScrollPosition, Suggestions } from '../guests/messages';

export type FrameReport =
  | { kind: 'chord'; chord: string }
  /** A chord of the application menu that nobody else wanted. */
  | { kind: 'menu-chord'; chord: string }
  | { kind: 'application-menu'; byKey: boolean }
  /** Positions are those of the frame. */
  | { kind: 'context-menu'; menu: ContextMenuRequest }
  | { kind: 'link'; url: string }
  | { kind: 'focus-moved' }
  | { kind: 'resized' }
  | { kind: 'color-scheme'; isDark: boolean };

export interface WatchFrameOptions {
  /** Chords on which the browser would act. */
  browserChords: readonly string[];
  /** The keys of chords that are signs, by the sign. */
  signs: Readonly<Record<string, string>>;
  title: string;
  /** What a window shows before its first page. It may be left without a question. */
  emptyPage: string;
  /** Pages that may not leave their frame. */
  lockedPages: readonly string[];
  /** Tells a chord of a frame from what its page can send. */
  chordToken: string;
}

export interface BridgePageOptions {
  /** The only origin whose pages get the bridge. */
  origin: string;
  bridgePath: string;
  portPath: string;
  token: string;
  arguments: readonly string[];
  operatingSystem: string;
  keepsFirstKeys: boolean;
}

/** What `watchFrame` leaves in the shell's own world of each frame, where pages cannot see it. */
export interface FrameHandle {
  setChords(chords: readonly string[], repeatable: readonly string[], menuChords: readonly string[]): void;
  /** The files of the latest drop or choice. */
  files: File[];
  /** Selects the word that the latest context menu was asked for. */
  selectWord(): void;
  /** Gives the keyboard back to the element that had it, in a frame that a menu has taken it from. */
  takeKeyboardBack(): void;
  /** How many menus and boxes of the shell are open. Keys belong to them then. */
  openLayers: number;
  /** When the person last pressed a key or clicked, other than to answer the shell. */
  lastDeed: number;
}

/** What the script in every frame of a guest tells the main process. */
export type GuestReport =
  | { kind: 'title'; title: string }
  /** Of the page itself; also when it begins. */
  | { kind: 'scrolled'; position: ScrollPosition }
  | { kind: 'cursor'; cursor: string }
  | { kind: 'tooltip'; text: string }
  | { kind: 'unused-key'; chord: string }
  /** Positions are those of the frame. */
  | { kind: 'context-menu'; menu: ContextMenuRequest }
  /** Something may be on the browser's clipboard. */
  | { kind: 'copied' }
  | { kind: 'selected'; text: string }
  /** The frame has the keyboard now. */
  | { kind: 'focused' }
  /** The person has done something, so many milliseconds ago, other than to write or to read on. */
  | { kind: 'used'; ago: number }
  /** The person wants to choose; positions are those of the frame. */
  | { kind: 'field'; field: FieldDescription }
  | { kind: 'suggestions'; suggestions: Suggestions }
  /** What a form holds was read, perhaps to send it to this address. */
  | { kind: 'form'; url: string };

/** What `watchGuest` leaves in the shell's own world of each frame. */
export interface GuestHandle {
  /** The clipboard takes no files from a page. `data` is in base64, `text` for a page that has no use for files. */
  pasteFiles(files: readonly { name: string; type: string; data: string }[], text: string): void;
  /** Only where text can be written: the middle button does other things in the rest of a page. */
  pasteSelection(text: string): void;
  /** For the field that was told of last. */
  choose(value: FieldValue): void;
  selectWord(): void;
  /** Keeps the page where it was, while it grows to that length, until somebody uses it. */
  comeBack(position: ScrollPosition): void;
  /** Sends what the form held that was told of last. The answer takes the place of the whole page. */
  sendForm(): void;
}

/** What `holdClipboard` leaves in its page. */
export interface ClipboardHandle {
  put(content: ClipboardContent): void;
  /** What was pasted in its page, and is no longer on the clipboard. */
  take(): ClipboardContent;
}
