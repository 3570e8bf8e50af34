import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { DropMessage, KeyMessage, MouseMessage } from './messages';

/** Gives a page the person's mouse and keys. */
export class GuestInput {
  /** What a busy page has yet to be told of: the newest place that the mouse has passed, and the steps of the wheel as one. */
  readonly #next = new Map<MouseMessage['type'], MouseMessage>();
  /** What it is being told of. */
  readonly #told = new Set<MouseMessage['type']>();

  constructor(
    private readonly session: DevToolsSession,
    /** Device pixels for each pixel of the page. */
    private readonly scale: () => number,
  ) {}

  /** Settles when the page has heard of a button. */
  async mouse(message: MouseMessage): Promise<void> {
    const { type } = message;
    if (type !== 'mouseMoved' && type !== 'mouseWheel') {
      this.#flush();
      return this.#dispatch(message);
    }
    const waiting = type === 'mouseWheel' ? this.#next.get(type) : undefined;
    this.#next.set(type, waiting ? sumOf(waiting, message) : message);
    if (!this.#told.has(type)) void this.#tellNext(type);
  }

  async #tellNext(type: MouseMessage['type']): Promise<void> {
    const message = this.#next.get(type);
    if (!message) return;
    this.#next.delete(type);
    this.#told.add(type);
    await this.#dispatch(message);
    this.#told.delete(type);
    await this.#tellNext(type);
  }

  /** What is clicked or typed next comes after it. */
  #flush() {
    for (const message of this.#next.values()) void this.#dispatch(message);
    this.#next.clear();
  }

  async #dispatch({ type, x, y, button, buttons, clickCount, modifiers, deltaX, deltaY }: MouseMessage) {
    const scale = this.scale();
    const event = { type, x: x / scale, y: y / scale, button, buttons, clickCount, modifiers, deltaX, deltaY };
    await this.session.trySend('Input.dispatchMouseEvent', event);
  }

  drop({ x, y, modifiers, content, files }: DropMessage) {
    this.#flush();
    const scale = this.scale();
    const items = [
      { mimeType: 'text/plain', data: content.text },
      { mimeType: 'text/html', data: content.html },
    ];
    const data = { items: items.filter((item) => item.data !== ''), files: [...files], dragOperationsMask: 1 };
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      void this.session.trySend('Input.dispatchDragEvent', { type, x: x / scale, y: y / scale, data, modifiers });
    }
  }

  /** Settles when the page has heard of it. */
  async key(message: KeyMessage): Promise<void> {
    this.#flush();
    const { type, key, code, keyCode, location, isRepeat, modifiers, text } = message;
    const event: Protocol.Input.DispatchKeyEventRequest = {
      type: type === 'keyDown' && text === '' ? 'rawKeyDown' : type,
      key,
      code,
      windowsVirtualKeyCode: keyCode,
      location,
      isKeypad: location === 3,
      autoRepeat: isRepeat,
      modifiers,
      ...(type === 'keyDown' && text !== '' && { text }),
    };
    await this.session.trySend('Input.dispatchKeyEvent', event);
  }

  compose(text: string, selectionStart: number, selectionEnd: number) {
    void this.session.trySend('Input.imeSetComposition', { text, selectionStart, selectionEnd });
  }

  write(text: string) {
    void this.session.trySend('Input.insertText', { text });
  }

  /** Settles when the page has pasted. */
  async paste(): Promise<void> {
    const key = { kind: 'key', key: 'v', code: 'KeyV', keyCode: 86, location: 0, isRepeat: false } as const;
    void this.key({ ...key, type: 'keyDown', modifiers: 2, text: '' });
    await this.key({ ...key, type: 'keyUp', modifiers: 2, text: '' });
  }
}

const sumOf = (one: MouseMessage, other: MouseMessage): MouseMessage => ({
  ...other,
  deltaX: (one.deltaX ?? 0) + (other.deltaX ?? 0),
  deltaY: (one.deltaY ?? 0) + (other.deltaY ?? 0),
});
