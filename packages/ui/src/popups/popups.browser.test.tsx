import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Button,
  createTooltipHandle,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '../index';
import '../styles.css';

beforeEach(() => page.viewport(800, 600));

test('a select is used by keyboard and its list is as wide as the trigger, but never narrower than 176 px', async () => {
  const models = { small: 'Small model', large: 'Large model' };
  await render(
    <div className="flex gap-4 p-10">
      <Select items={models} defaultValue="small">
        <SelectTrigger aria-label="Wide" className="w-64">
          <SelectValue />
        </SelectTrigger>
        <SelectContent>
          <SelectItem value="small">Small model</SelectItem>
          <SelectItem value="large">Large model</SelectItem>
        </SelectContent>
      </Select>
      <Select items={{ a: 'A' }} defaultValue="a">
        <SelectTrigger aria-label="Narrow">
          <SelectValue />
        </SelectTrigger>
        <SelectContent>
          <SelectItem value="a">A</SelectItem>
        </SelectContent>
      </Select>
    </div>,
  );
  // A closed list stays in the page, without a size.
  const listWidth = () =>
    Math.max(...[...document.querySelectorAll('[data-slot=select-content]')].map((list) => list.clientWidth), 0);

  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await expect.poll(listWidth).toBe(256);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(page.getByRole('combobox', { name: 'Wide' })).toHaveTextContent('Large model');
  await expect.poll(listWidth).toBe(0);

  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await expect.poll(listWidth).toBe(176);
});

function TabStrip() {
  const [handle] = useState(() => createTooltipHandle<string>());
  return (
    <>
      {['Close tab', 'Pin tab'].map((label) => (
        <TooltipTrigger key={label} handle={handle} payload={label} delay={0} render={<Button aria-label={label} />}>
          {label.charAt(0)}
        </TooltipTrigger>
      ))}
      <Tooltip handle={handle}>{({ payload }) => <TooltipContent>{payload}</TooltipContent>}</Tooltip>
    </>
  );
}

test('many triggers share one tooltip, which speaks of the one under the pointer', async () => {
  await render(<TabStrip />);
  const shown = () => [...document.querySelectorAll('[data-slot=tooltip-content]')].map((tip) => tip.textContent);
  await page.getByRole('button', { name: 'Close tab' }).hover();
  await expect.poll(shown).toEqual(['Close tab']);
  await page.getByRole('button', { name: 'Pin tab' }).hover();
  await expect.poll(shown).toEqual(['Pin tab']);
});
