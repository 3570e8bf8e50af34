import type { MouseMessage, ViewMessage } from '../guests/messages';
import { modifiersOf } from './modifiersOf';

const BUTTONS = ['left', 'middle', 'right', 'back', 'forward'] as const;
/** The bits of `MouseEvent.buttons`. */
const HELD_BUTTONS = [
  [1, 'left'],
  [2, 'right'],
  [4, 'middle'],
] as const;
/** What one line and one page of a wheel stand for. */
const WHEEL_UNITS = [1, 40, 800];

/** The button that an event is about. While the mouse moves it is the held one, or nothing would be dragged. */
function buttonOf({ button, buttons }: MouseEvent, type: MouseMessage['type']): MouseMessage['button'] {
  if (type === 'mouseMoved') return HELD_BUTTONS.find(([bit]) => buttons & bit)?.[1] ?? 'none';
  return type === 'mouseWheel' ? 'none' : (BUTTONS[button] ?? 'none');
}

/** Tells the page what the mouse does over its picture, and the window nothing. */
export function listenToMouse(field: HTMLElement, tell: (message: ViewMessage) => void): void {
  const describe = (event: MouseEvent, type: MouseMessage['type']): MouseMessage => {
    const box = field.getBoundingClientRect();
    return {
      kind: 'mouse',
      type,
      x: (event.clientX - box.left) * devicePixelRatio,
      y: (event.clientY - box.top) * devicePixelRatio,
      button: buttonOf(event, type),
      buttons: event.buttons,
      clickCount: event.detail,
      modifiers: modifiersOf(event),
      view: { left: box.left, top: box.top, pixelRatio: devicePixelRatio },
    };
  };
  // A drag goes on outside the pane.
  field.addEventListener('pointerdown', ({ pointerId }) => field.setPointerCapture(pointerId));
  field.addEventListener('mousedown', (event) => {
    // The field has no text in which a click could mean anything.
    event.preventDefault();
    field.focus({ preventScroll: true });
    tell(describe(event, 'mousePressed'));
  });
  field.addEventListener('mouseup', (event) => {
    // The button for "back" is the page's, else the window would go back as well. The middle one pastes.
    if (event.button !== 1) event.preventDefault();
    tell(describe(event, 'mouseReleased'));
  });
  field.addEventListener('mousemove', (event) => tell({ ...describe(event, 'mouseMoved'), clickCount: 0 }));
  field.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      event.stopPropagation();
      const unit = WHEEL_UNITS[event.deltaMode] ?? 1;
      const [deltaX, deltaY] = [event.deltaX * unit, event.deltaY * unit];
      tell({ ...describe(event, 'mouseWheel'), clickCount: 0, deltaX, deltaY });
    },
    { passive: false },
  );
  // The page has its own menu.
  field.addEventListener('contextmenu', (event) => {
    event.preventDefault();
    event.stopPropagation();
  });
  for (const type of ['click', 'auxclick', 'dblclick', 'dragstart'] as const) {
    field.addEventListener(type, (event) => event.preventDefault());
  }
}
