/** A `MessagePort`, as far as the bridge needs it. */
export interface PagePort extends EventTarget {
  start(): void;
  postMessage(message: unknown, buffers: ArrayBuffer[]): void;
  close(): void;
}

/** What the page in a window's main frame finds as the global `desktopShell`. Frames inside the page do not have it. */
export interface PageBridge {
  /** The arguments that the window was opened with. */
  readonly arguments: readonly string[];
  /** The operating system as Node.js names it: `linux`, `darwin`, `win32`. */
  readonly operatingSystem: string;
  /** Whether what is typed while a window opens waits for its page. On Wayland the browser drops it. */
  readonly keepsFirstKeys: boolean;
  /** Payloads and answers may hold what structured cloning copies: dates, bytes, maps, sets, absent values. */
  request(channel: string, payload?: unknown): Promise<unknown>;
  send(channel: string, payload?: unknown): void;
  /** Messages of the main process, in order. What came before the first listener is given to it. */
  onMessage(listener: (channel: string, payload: unknown) => void): () => void;
  /** The window's chords that are pressed in the page itself, at once. The main process does not hear of them then. */
  onChord(listener: (chord: string) => void): () => void;
  /** Hands one end of a message channel to the main process. */
  openPort(channel: string, payload: unknown, port: PagePort): void;
  /** Where a file lies that the person dropped or picked, or null when it is no file of the disk. */
  pathOfFile(file: File): string | null;
}

declare global {
  /**
   * Absent when the page runs in an ordinary browser. The program's very first page may run before it is there, and
   * hears the event `desktopshell` when it is.
   */
  var desktopShell: PageBridge | undefined;
}
