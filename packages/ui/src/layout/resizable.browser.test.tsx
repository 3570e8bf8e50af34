/*
 * Tests the resize handle with made-up pointer events and real key presses, and the panels by
 * their measured widths. The stylesheet is imported because the row layout comes from classes.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ResizableHandle, ResizablePanel, ResizablePanelGroup } from '@vorn/ui';
import '@vorn/ui/styles.css';

const handle = page.getByRole('separator');

/**
 * The positions are offsets from where the drag began, not from one another.
 */
function dragBy(...positions: number[]) {
  const element = handle.element();
  const { left, top } = element.getBoundingClientRect();
  const at = (type: string, offset: number) =>
    element.dispatchEvent(
      new PointerEvent(type, { pointerId: 1, clientX: left + offset, clientY: top, bubbles: true, cancelable: true }),
    );
  // The capture needs a pointer that really is pressed.
  element.setPointerCapture = () => {};
  at('pointerdown', 0);
  for (const position of positions) at('pointermove', position);
  at('lostpointercapture', 0);
  // A move after the capture is lost must report nothing. The exact list of calls in the drag test
  // would show a third entry otherwise.
  at('pointermove', 99);
}

/** Gives the handle another callback as soon as it has moved. */
function Owner({ report }: { report: (offset: number, isFirstCallback: boolean) => void }) {
  const [moved, setMoved] = useState(false);
  return (
    <ResizableHandle
      onResize={(offset) => {
        // Each callback remembers `moved` from its own render, so one made after the first move
        // would pass false here.
        report(offset, !moved);
        setMoved(true);
      }}
    />
  );
}

test('a drag reports its whole way, to the callback with which it began', async () => {
  const report = vi.fn();
  await render(<Owner report={report} />);
  // The second move goes back to 20 and is reported as 20, not as -10, since each report is
  // measured from the start.
  dragBy(30, 20);
  expect(report.mock.calls).toEqual([
    [30, true],
    [20, true],
  ]);
});

test('arrow keys along its way move it by steps', async () => {
  const onResize = vi.fn();
  const view = await render(<ResizableHandle onResize={onResize} />);
  handle.element().focus();
  // A step is 12 pixels, and 40 with Shift. ArrowUp runs across the way of a vertical handle and
  // adds no call.
  await userEvent.keyboard('{ArrowRight}{ArrowLeft}{Shift>}{ArrowRight}{/Shift}{ArrowUp}');
  expect(onResize.mock.calls).toEqual([[12], [-12], [40]]);
  // The element stays the same when drawn again and keeps the focus, so the next keys reach it.
  await view.rerender(<ResizableHandle orientation="horizontal" onResize={onResize} />);
  await userEvent.keyboard('{ArrowUp}{ArrowRight}');
  // Leaves out the three calls from before. Of the two new keys only ArrowUp counts now.
  expect(onResize.mock.calls.slice(3)).toEqual([[-12]]);
  // Without a callback there is nothing to operate, and the handle is no longer a stop for the Tab
  // key.
  await view.rerender(<ResizableHandle />);
  expect(handle.element()).not.toHaveAttribute('tabindex');
});

// The `flex: 1` must lose against `width`, which the panel applies after the caller's style. The
// other gets 600 - 240 = 360, although its long text would ask for more.
test('a panel keeps its width and the other takes the rest', async () => {
  await render(
    <div style={{ width: 600 }}>
      <ResizablePanelGroup>
        <ResizablePanel width={240} style={{ flex: 1 }}>
          left
        </ResizablePanel>
        <ResizablePanel>{'right '.repeat(200)}</ResizablePanel>
      </ResizablePanelGroup>
    </div>,
  );
  const widths = [...document.querySelectorAll<HTMLElement>('[data-slot=resizable-panel]')].map(
    (panel) => panel.offsetWidth,
  );
  expect(widths).toEqual([240, 360]);
});
