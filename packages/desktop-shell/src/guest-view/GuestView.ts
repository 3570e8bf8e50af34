import {
  type FieldDescription,
  GUEST_CHANNEL,
  type GuestMessage,
  type GuestOpening,
  type Loss,
  type ScrollPosition,
  type ViewMessage,
} from '../guests/messages';
import { choose } from './choose';
import { copyContent } from './copyContent';
import { createSuggestions } from './createSuggestions';
import { listenToDrops } from './listenToDrops';
import { listenToKeyboard } from './listenToKeyboard';
import { listenToMouse } from './listenToMouse';
import { shareSelection } from './shareSelection';
import { tellInOrder } from './tellInOrder';

export interface GuestViewListener {
  /** The main process finds the guest by this number. */
  ready(id: number): void;
  /** The page's process has ended. `reload` brings the page back. */
  crashed(): void;
  failed(message: string): void;
  /** The page has no use for a key with Ctrl, Alt or Meta, or an F key: `Ctrl+Alt+Shift+Meta+<code of the key>`. */
  keyUnused(chord: string): void;
}

export interface GuestView {
  /** To be put wherever the page belongs, and moved at will: it loses nothing. */
  readonly element: HTMLElement;
  /** What takes the keyboard. */
  readonly keyboardPlace: HTMLElement;
  /** Only one at a time; hears at once what it has missed. */
  listen(listener: GuestViewListener): () => void;
  /** Where the page is now. */
  readonly scrolled: ScrollPosition | undefined;
  readonly loss: Loss;
  /** Whether the page has gone on in another view, and left only its last picture here. */
  readonly hasMoved: boolean;
  /** Draws the page only while somebody can see it. */
  setShown(isShown: boolean): void;
  reload(): void;
  /** Ends the page. */
  close(): void;
}

/** In milliseconds: who types beside a moving page sees every third of its frames. */
const PICTURE_PAUSE = 40;
const TYPING_PAUSE = 300;

async function decode(data: Uint8Array<ArrayBuffer>): Promise<VideoFrame> {
  const decoder = new ImageDecoder({ data, type: 'image/jpeg' });
  try {
    return (await decoder.decode()).image;
  } finally {
    decoder.close();
  }
}

/** The same place in pixels of the window's page. */
const inOwnPixels = ({ x, y, width, height }: FieldDescription['box']): FieldDescription['box'] => ({
  x: x / devicePixelRatio,
  y: y / devicePixelRatio,
  width: width / devicePixelRatio,
  height: height / devicePixelRatio,
});

/**
 * Shows a page of the web. It is drawn elsewhere: this has its picture, and gives it mouse and keys. When a view for the
 * same purpose, in whatever window, has a page, that goes on here as it is; else one begins at `url`, scrolled to where it
 * was in an earlier view.
 */
export function createGuestView(purpose: string, url: string, scrolled?: ScrollPosition): GuestView {
  const bridge = globalThis.desktopShell;
  if (!bridge) throw new Error('Only a window of the program can show web pages.');

  const element = document.createElement('div');
  const canvas = document.createElement('canvas');
  const field = document.createElement('textarea');
  element.style.cssText =
    'position:relative;width:100%;height:100%;overflow:hidden;background:var(--background,#fff);contain:strict';
  canvas.style.cssText = 'position:absolute;left:0;top:0';
  // Until there is a picture it would be a black box.
  canvas.width = 0;
  // It lies over the page unseen. What is composed in it would otherwise show twice.
  field.style.cssText =
    'position:absolute;inset:0;width:100%;height:100%;margin:0;padding:0;border:0;outline:0;resize:none;opacity:0;font-size:16px;overflow:hidden';
  field.autocomplete = 'off';
  field.spellcheck = false;
  field.ariaLabel = 'Web page';
  element.append(canvas, field);

  const opening: GuestOpening = { url, pixelRatio: devicePixelRatio, scrolled, purpose };
  const { port1: port, port2 } = new MessageChannel();
  bridge.openPort(GUEST_CHANNEL, opening, port2);
  const tell = (message: ViewMessage) => port.postMessage(message);
  const tellDeed = tellInOrder(tell);

  // --- the picture -----------------------------------------------------------------------------------------------------

  const context = canvas.getContext('2d', { alpha: false });
  let latestDrawn = 0;
  async function draw(number: number, bytes: Uint8Array<ArrayBuffer>) {
    const picture = await decode(bytes).catch(() => undefined);
    // A later one may have been quicker.
    if (picture && number > latestDrawn) {
      latestDrawn = number;
      const { displayWidth: width, displayHeight: height } = picture;
      if (canvas.width !== width || canvas.height !== height) {
        canvas.width = width;
        canvas.height = height;
      }
      // In its own size: stretched while the pane changes its own, it would swim.
      canvas.style.width = `${width / devicePixelRatio}px`;
      canvas.style.height = `${height / devicePixelRatio}px`;
      context?.drawImage(picture, 0, 0);
    }
    picture?.close();
    // The next one is on its way at once, but for letters typed beside the page: they come before its motion.
    const now = performance.now();
    if (now - typedBeside > TYPING_PAUSE) return tell({ kind: 'drawn', number });
    // One after another, however many are on their way.
    pausedUntil = Math.max(pausedUntil, now) + PICTURE_PAUSE;
    setTimeout(() => tell({ kind: 'drawn', number }), pausedUntil - now);
  }
  let pausedUntil = 0;
  let typedBeside = -Infinity;
  const noteKey = ({ target, timeStamp }: KeyboardEvent) => {
    if (target !== field) typedBeside = timeStamp;
  };
  addEventListener('keydown', noteKey, { capture: true });
  let size: ResizeObserverSize | undefined;
  const tellSize = () => {
    if (!size || size.inlineSize === 0 || size.blockSize === 0) return;
    tell({ kind: 'size', width: size.inlineSize, height: size.blockSize, pixelRatio: devicePixelRatio });
  };
  const sizes = new ResizeObserver(([entry]) => {
    size = entry?.devicePixelContentBoxSize[0];
    tellSize();
  });
  sizes.observe(element, { box: 'device-pixel-content-box' });
  // In a window that is zoomed the pane may keep its size.
  addEventListener('resize', tellSize);

  let isShown = false;
  /** In a window that is minimised nobody sees it either. */
  const tellShown = () => tell({ kind: 'shown', isShown: isShown && document.visibilityState === 'visible' });
  document.addEventListener('visibilitychange', tellShown);

  // --- what the page tells ---------------------------------------------------------------------------------------------

  let listener: GuestViewListener | undefined;
  let missed: ((target: GuestViewListener) => void)[] = [];
  const report = (call: (target: GuestViewListener) => void) => {
    if (listener) call(listener);
    else missed.push(call);
  };
  let id: number | undefined;
  let loss: Loss = 0;
  let hasMoved = false;
  function receive(message: GuestMessage) {
    switch (message.kind) {
      case 'ready':
        ({ id } = message);
        // By this the shell knows where an editing command of its menus belongs.
        field.dataset.guest = String(id);
        return listener?.ready(message.id);
      case 'picture':
        return void draw(message.number, message.bytes);
      case 'title':
        field.ariaLabel = message.title || 'Web page';
        return;
      case 'scrolled':
        scrolled = message.position;
        return;
      case 'cursor':
        field.style.cursor = message.cursor;
        return;
      case 'tooltip':
        field.title = message.text;
        return;
      case 'unused-key':
        return listener?.keyUnused(message.chord);
      case 'copied':
        return copyContent(message.content);
      case 'selected':
        return select(message.text);
      case 'field':
        return void choose(element, { ...message.field, box: inOwnPixels(message.field.box) }, tellDeed).then(() =>
          field.focus({ preventScroll: true }),
        );
      case 'suggestions':
        return suggestions.show({ ...message.suggestions, box: inOwnPixels(message.suggestions.box) });
      case 'loss':
        loss = message.loss;
        return;
      case 'moved':
        hasMoved = true;
        return;
      case 'crashed':
        return report((target) => target.crashed());
      case 'failed':
        return report((target) => target.failed(message.message));
    }
  }
  port.onmessage = ({ data }: MessageEvent<GuestMessage>) => receive(data);

  const select = shareSelection(field, tellDeed);
  listenToMouse(field, tellDeed);
  listenToDrops(field, tellDeed);
  const suggestions = createSuggestions(element, field, tellDeed);
  listenToKeyboard(field, tellDeed);

  return {
    element,
    keyboardPlace: field,
    get scrolled() {
      return scrolled;
    },
    get loss() {
      return loss;
    },
    get hasMoved() {
      return hasMoved;
    },
    listen(newListener) {
      listener = newListener;
      if (id !== undefined) newListener.ready(id);
      for (const call of missed.splice(0)) call(newListener);
      return () => {
        if (listener === newListener) listener = undefined;
      };
    },
    setShown(isShownNow) {
      isShown = isShownNow;
      tellShown();
    },
    reload: () => tell({ kind: 'reload' }),
    close() {
      sizes.disconnect();
      removeEventListener('resize', tellSize);
      removeEventListener('keydown', noteKey, { capture: true });
      document.removeEventListener('visibilitychange', tellShown);
      tell({ kind: 'end' });
      port.close();
      element.remove();
    },
  };
}
