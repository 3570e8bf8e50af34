/*
 * Checks in a real browser that the rail stays clear of a small button in a code block's header.
 * The reply is narrow, so both compete for the same right edge.
 */
import '../../styles.css';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FocusRail } from './FocusRail';

test('in a narrow pane the button that copies code can be clicked, and code be read from', async () => {
  const onCopy = vi.fn();
  const onFocusFrom = vi.fn();
  function Reply() {
    // State instead of a ref: setting it renders again and hands the mounted element to the rail.
    const [host, setHost] = useState<HTMLElement | null>(null);
    return (
      <div ref={setHost} className="relative w-80">
        <div data-reading-surface="reply" className="aui-md">
          <div className="aui-code-header-root flex h-8 justify-end">
            <button type="button" className="m-1 w-6" aria-label="Copy" onClick={onCopy} />
          </div>
          <pre className="h-20">select 1;</pre>
        </div>
        <FocusRail host={host} onFocusFrom={onFocusFrom} />
      </div>
    );
  }
  await render(<Reply />);
  await userEvent.hover(page.getByText('select 1;'));
  await page.getByRole('button', { name: 'Read from here' }).click();
  expect(onFocusFrom).toHaveBeenCalledOnce();
  // A covered button cannot receive the click, which would then fail after two seconds.
  await page.getByRole('button', { name: 'Copy' }).click({ timeout: 2000 });
  expect(onCopy).toHaveBeenCalledOnce();
});
