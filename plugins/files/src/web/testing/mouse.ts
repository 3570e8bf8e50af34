import type {} from '@vitest/browser-playwright';
import { cdp } from 'vitest/browser';

/** The real mouse, with the left button, at a place of the test's page. That one lies in another, which draws it smaller. */
export function mouse(type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', x: number, y: number) {
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.height / innerHeight;
  const place = { x: frame.left + x * scale, y: frame.top + y * scale };
  return cdp().send('Input.dispatchMouseEvent', { type, ...place, button: 'left', buttons: 1, clickCount: 1 });
}
