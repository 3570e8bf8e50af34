/*
 * Checks in a real browser that a wheel turned over an element beside the transcript scrolls the
 * transcript, except where the element under the wheel can scroll itself.
 */
import { useState } from 'react';
import { expect, it } from 'vitest';
import { render } from 'vitest-browser-react';
import { scrollBehind } from './scrolling';

function Chat() {
  // State instead of a ref, so that the wheel handler is rendered again with the element once it
  // exists.
  const [viewport, setViewport] = useState<HTMLElement | null>(null);
  return (
    <>
      <div ref={setViewport} data-testid="transcript" style={{ height: 100, overflow: 'auto' }}>
        <div style={{ height: 1000 }} />
      </div>
      <div onWheel={(event) => scrollBehind(event, viewport)}>
        <button type="button">Send</button>
        <div style={{ height: 50, overflow: 'auto' }}>
          <div style={{ height: 500 }}>A long draft</div>
        </div>
      </div>
    </>
  );
}

it('the wheel over the composer scrolls the transcript, unless the draft itself scrolls', async () => {
  const screen = await render(<Chat />);
  const transcript = screen.getByTestId('transcript').element();
  // The event has to bubble to reach the handler on the surrounding element.
  const turnWheelOver = (text: string) =>
    screen
      .getByText(text)
      .element()
      .dispatchEvent(new WheelEvent('wheel', { deltaY: 120, bubbles: true }));
  turnWheelOver('Send');
  expect(transcript.scrollTop).toBe(120);
  // The draft is 500 high in a box of 50, so the transcript stays at 120 instead of moving to 240.
  turnWheelOver('A long draft');
  expect(transcript.scrollTop).toBe(120);
});
