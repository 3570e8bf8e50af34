/*
 * Renders the breadcrumb 380 pixels wide with a long name in either place or in both, and measures
 * what is left for each. The stylesheet is needed because the widths come from its classes.
 */
import '@vorn/ui/styles.css';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { LocationBreadcrumb } from './LocationBreadcrumb';

const long = 'Long name '.repeat(30);

test.each([
  { locationLabel: 'Atlas interface', title: long },
  { locationLabel: long, title: 'Settings schema' },
  { locationLabel: long, title: long },
])('a long name leaves room for the other one', async (names) => {
  const { container } = await render(
    <div style={{ width: 380, display: 'flex' }}>
      <LocationBreadcrumb {...names} />
    </div>,
  );
  // The workspace precedes the title in the DOM, which fixes the order here.
  const [workspace, title] = Array.from(container.querySelectorAll('.truncate'), (name) => name.clientWidth);
  expect(workspace).toBeGreaterThan(80);
  expect(title).toBeGreaterThan(80);
  expect(container.scrollWidth).toBeLessThanOrEqual(container.clientWidth);
});
