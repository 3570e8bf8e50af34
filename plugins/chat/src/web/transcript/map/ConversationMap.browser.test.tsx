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
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(page.getByText('Answer to Three')).toBeVisible();
  await userEvent.keyboard('{Home}{Enter}');
  expect(selected).toEqual(['One']);
  await expect.element(page.getByText('Answer to One')).not.toBeInTheDocument();
});
