/*
 * Checks rows, settings and cards in a real browser, because the promises lie mostly in layout:
 * which element a point hits, where boxes land and which gap is computed. The stylesheet import is
 * therefore part of the setup; without it the covering layer, wrapping and ellipsis would not
 * exist. Parts are imported through the package's entry, as an app would do.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Button,
  Collapsible,
  CollapsibleContent,
  Item,
  ItemGroup,
  SettingsList,
  SettingsRow,
  SummaryCard,
} from '@vorn/ui';
import '@vorn/ui/styles.css';

test('a press anywhere on a row means its target, except on an action', async () => {
  const open = vi.fn();
  const remove = vi.fn();
  await render(
    <SettingsList>
      <SettingsRow.Row data-testid="row">
        <SettingsRow.Button aria-label="Open OpenAI" onClick={open}>
          <SettingsRow.Content>
            <SettingsRow.Title>OpenAI</SettingsRow.Title>
            <SettingsRow.Description>API key</SettingsRow.Description>
          </SettingsRow.Content>
        </SettingsRow.Button>
        <SettingsRow.Actions data-testid="actions" style={{ gap: 40 }}>
          <Button onClick={remove}>Remove</Button>
          <Button>Copy</Button>
        </SettingsRow.Actions>
      </SettingsRow.Row>
    </SettingsList>,
  );
  // Clicks whatever element lies on top at a point measured from the corner of the named element.
  // A hit on the target's covering `::after` layer counts as a hit on its button.
  const pressAt = async (testId: string, x: number, y: number) => {
    const { left, top } = page.getByTestId(testId).element().getBoundingClientRect();
    (document.elementFromPoint(left + x, top + y) as HTMLElement).click();
  };
  // The row has 16px padding at the sides and 10px above, so this point lies outside the button's
  // own box and only the covering layer can catch it.
  await pressAt('row', 3, 3);
  // The layer also covers the description, so the ordinary check that the text itself receives the
  // press would not pass; `force` skips it.
  await page.getByText('API key').click({ force: true });
  expect(open).toHaveBeenCalledTimes(2);

  await page.getByRole('button', { name: 'Remove' }).click();
  // Still 2 for the row: the actions stand above the layer, and their press does not reach the
  // target.
  expect([open, remove].map((handler) => handler.mock.calls.length)).toEqual([2, 1]);

  // The actions are 40px apart, so 20px past the first button is the middle of the gap. There the
  // container ignores the pointer and the press falls through to the row.
  const gap = page.getByRole('button', { name: 'Remove' }).element().getBoundingClientRect();
  (document.elementFromPoint(gap.right + 20, gap.top + 10) as HTMLElement).click();
  expect(open).toHaveBeenCalledTimes(3);
});

test('where the controls of a setting have no room beside its words, they stand below them, and below each other', async () => {
  // Inside borders and padding 266px remain. The words ask for at least 112px and the first button
  // for 200px, 312px together, so the controls wrap. The two buttons need over 300px and must wrap
  // as well, or the list would grow wider than its grid.
  await render(
    <div style={{ display: 'grid', width: 300 }}>
      <SettingsList data-testid="settings">
        <SettingsRow.Row>
          <SettingsRow.Content>
            <SettingsRow.Title>When the agent is done</SettingsRow.Title>
          </SettingsRow.Content>
          <SettingsRow.Actions>
            <Button style={{ width: 200 }}>Always</Button>
            <Button style={{ width: 100 }}>Listen</Button>
          </SettingsRow.Actions>
        </SettingsRow.Row>
      </SettingsList>
    </div>,
  );
  const words = page.getByText('When the agent is done').element().getBoundingClientRect();
  const control = page.getByRole('button', { name: 'Always' }).element().getBoundingClientRect();
  expect(page.getByTestId('settings').element().clientWidth).toBeLessThanOrEqual(300);
  expect(control.top).toBeGreaterThanOrEqual(words.bottom);
});

/**
 * The state lives here, and both the words and the chevron change it through the surrounding
 * `Collapsible`. The `open` given to `Toggle` only turns the icon.
 */
function EnvironmentCard() {
  const [open, setOpen] = useState(false);
  return (
    <Collapsible open={open} onOpenChange={setOpen}>
      <SummaryCard.Row size="sm">
        <SummaryCard.Trigger aria-label="Toggle atlas details">
          <SummaryCard.Title>atlas</SummaryCard.Title>
        </SummaryCard.Trigger>
        <SummaryCard.Actions>
          <SummaryCard.Toggle label="Toggle atlas details" open={open} data-qa-id="toggle" />
        </SummaryCard.Actions>
      </SummaryCard.Row>
      <CollapsibleContent>Python 3.12</CollapsibleContent>
    </Collapsible>
  );
}

test('the words and the chevron of a card open the same details', async () => {
  await render(<EnvironmentCard />);
  // Both buttons carry the same label, so document order tells them apart: words first, chevron
  // second.
  const [words, chevron] = page.getByRole('button', { name: 'Toggle atlas details' }).all();
  await chevron!.click();
  await expect.element(page.getByText('Python 3.12')).toBeVisible();
  expect(chevron!.element()).toHaveAttribute('data-qa-id', 'toggle');
  expect(chevron!.element()).toHaveAttribute('aria-expanded', 'true');
  (words!.element() as HTMLElement).click();
  // Closed details leave the document; they are not merely hidden.
  await expect.element(page.getByText('Python 3.12')).not.toBeInTheDocument();
});

test('an item drawn as a button keeps its marks, and a title too long for the row ends in an ellipsis', async () => {
  const choose = vi.fn();
  await render(
    <div style={{ width: 200 }}>
      <Item size="xs" render={<button type="button" onClick={choose} />}>
        <SummaryCard.Content>
          <SummaryCard.Title data-testid="title">{'A very long name '.repeat(9)}</SummaryCard.Title>
        </SummaryCard.Content>
      </Item>
    </div>,
  );
  const button = page.getByRole('button').element();
  expect([button.dataset['slot'], button.dataset['variant'], button.dataset['size']]).toEqual([
    'item',
    'default',
    'xs',
  ]);
  await page.getByRole('button').click();
  expect(choose).toHaveBeenCalledOnce();
  const title = page.getByTestId('title').element();
  // Both checks are needed: the computed `ellipsis` would be there for a short title too, and only
  // the overflow shows that text is cut.
  expect(title.scrollWidth).toBeGreaterThan(title.clientWidth);
  expect(getComputedStyle(title).textOverflow).toBe('ellipsis');
});

test('the rows of a group stand as close as its densest row asks, whatever stands in them', async () => {
  // The small button in each row has a size of its own, which must not affect the gap. The gap is
  // read before unmounting, and unmounting leaves just one group for the next call to find.
  const gapWith = async (size: 'default' | 'sm' | 'xs') => {
    const view = await render(
      <ItemGroup data-testid="group">
        <Item size={size}>
          <Button size="xs">Open</Button>
        </Item>
      </ItemGroup>,
    );
    const { rowGap } = getComputedStyle(page.getByTestId('group').element());
    await view.unmount();
    return rowGap;
  };
  expect([await gapWith('default'), await gapWith('sm'), await gapWith('xs')]).toEqual(['16px', '10px', '8px']);
});
