import type { Protocol } from 'devtools-protocol';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import type { KeyMessage, MouseMessage } from './messages';

/** Gives a page the person's mouse and keys. */
export class GuestInput {
  /** A page that is busy gets only the newest of the places that the mouse has passed. */
  #isMoving = false;
  #nextMove: MouseMessage | undefined;

  constructor(
    private readonly session: DevToolsSession,
    /** Device pixels for each pixel of the page. */
    private readonly scale: () => number,
  ) {}

  mouse(message: MouseMessage) {
    if (message.type === 'mouseMoved' && this.#isMoving) {
      this.#nextMove = message;
      return;
    }
    this.#flushMove();
    void this.#dispatch(message);
  }

  async #dispatch(message: MouseMessage) {
    const { type, x, y, button, buttons, clickCount, modifiers, deltaX, deltaY } = message;
    const scale = this.scale();
    const isMove = type === 'mouseMoved';
    if (isMove) this.#isMoving = true;
    const event = { type, x: x / scale, y: y / scale, button, buttons, clickCount, modifiers, deltaX, deltaY };
    await this.session.send('Input.dispatchMouseEvent', event).catch(() => {});
    if (!isMove) return;
    this.#isMoving = false;
    this.#flushMove();
  }

  #flushMove() {
    const move = this.#nextMove;
    this.#nextMove = undefined;
    if (move) void this.#dispatch(move);
  }

  key({ type, key, code, keyCode, location, isRepeat, modifiers, text }: KeyMessage) {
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
    this.session.send('Input.dispatchKeyEvent', event).catch(() => {});
  }

  compose(text: string, selectionStart: number, selectionEnd: number) {
    this.session.send('Input.imeSetComposition', { text, selectionStart, selectionEnd }).catch(() => {});
  }

  write(text: string) {
    this.session.send('Input.insertText', { text }).catch(() => {});
  }

  paste() {
    const key = { kind: 'key', key: 'v', code: 'KeyV', keyCode: 86, location: 0, isRepeat: false } as const;
    this.key({ ...key, type: 'keyDown', modifiers: 2, text: '' });
    this.key({ ...key, type: 'keyUp', modifiers: 2, text: '' });
  }
}
