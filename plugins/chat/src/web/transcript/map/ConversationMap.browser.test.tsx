/*
 * Drives the map with real keys and a real pointer, since focus, hovering and the height of its
 * bars need a browser. A short map covers the keyboard and the card, a long one the bars that are
 * not elements until something comes near.
 */
import '@vorn/ui/styles.css';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ConversationMap } from './ConversationMap';

const entries = ['One', 'Two', 'Three'].map((title) => ({ id: title, title, preview: `Answer to ${title}` }));

it('the keyboard enters the map at the turn being read, shows its card, and goes on from there', async () => {
  const selected: string[] = [];
  await render(
    <div style={{ height: 300 }}>
      <ConversationMap entries={entries} activeId="Two" visibleIds={['Two']} onSelect={(id) => selected.push(id)} />
    </div>,
  );
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'Two' })).toHaveFocus();
  await expect.element(page.getByText('Answer to Two')).toBeVisible();
  // From index 1 the first press reaches 2, the last, and the second stays there.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(page.getByText('Answer to Three')).toBeVisible();
  await userEvent.keyboard('{Home}{Enter}');
  expect(selected).toEqual(['One']);
  // Selecting takes the focus off the bar, and the blur hides the card.
  await expect.element(page.getByText('Answer to One')).not.toBeInTheDocument();
});

it('of hundreds of turns the pointer and the keyboard reach those that are far away', async () => {
  const many = Array.from({ length: 400 }, (_, index) => ({ id: `${index}`, title: `Turn ${index}`, preview: '' }));
  const selected: string[] = [];
  const { container } = await render(
    <div style={{ height: 800 }}>
      <ConversationMap entries={many} activeId="399" visibleIds={['399']} onSelect={(id) => selected.push(id)} />
    </div>,
  );
  await userEvent.tab();
  await userEvent.keyboard('{Home}');
  await expect.element(page.getByText('Turn 0')).toBeVisible();
  await userEvent.keyboard('{End}{ArrowUp}{Enter}');
  expect(selected).toEqual(['398']);

  // 400 bars share 800px, so each has 2px, and 301 falls within bar 150. Its group is still a
  // single drawn element, from which the map works out the index.
  await userEvent.hover(page.getByRole('navigation'), { position: { x: 4, y: 301 } });
  await expect.element(page.getByText('Turn 150')).toBeVisible();
  await page.getByRole('button', { name: 'Turn 150' }).click();
  expect(selected).toEqual(['398', '150']);
  // With places at 150 and 399 the first group of 50 stays drawn as one.
  expect(container.querySelectorAll('button').length).toBeLessThan(400);
});
