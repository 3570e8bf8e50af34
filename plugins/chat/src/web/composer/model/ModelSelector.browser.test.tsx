/*
 * Runs the model selector in a real browser with nothing controlled from outside, so the selector
 * has to keep its value, effort and open state itself. One test follows a person from opening
 * through searching to choosing by keyboard.
 */
import '@vorn/ui/styles.css';
import { PopoverTrigger } from '@vorn/ui';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  ModelSelectorContent,
  ModelSelectorEffort,
  type ModelSelectorEntry,
  ModelSelectorItem,
  ModelSelectorList,
  ModelSelectorRoot,
  ModelSelectorSearch,
  ModelSelectorValue,
} from './ModelSelector';

/**
 * The two entries cover both forms of `efforts`: `true` for the usual options and a list of one's
 * own. `second` occurs in no name, so finding it proves that keywords are searched.
 */
const models: ModelSelectorEntry[] = [
  { id: 'a', name: 'Alpha', efforts: true },
  { id: 'b', name: 'Beta', keywords: ['second'], efforts: [{ id: 'high', name: 'High' }] },
];

test('a selector of its own opens, finds by another word, and closes with the model that was chosen', async () => {
  await render(
    <ModelSelectorRoot models={models}>
      <PopoverTrigger aria-label="Model">
        <ModelSelectorValue />
      </PopoverTrigger>
      <ModelSelectorContent>
        <ModelSelectorSearch />
        <ModelSelectorList>
          {models.map((model) => (
            <ModelSelectorItem key={model.id} model={model}>
              {model.name}
            </ModelSelectorItem>
          ))}
        </ModelSelectorList>
        <ModelSelectorEffort />
      </ModelSelectorContent>
    </ModelSelectorRoot>,
  );
  const trigger = page.getByRole('button', { name: 'Model' });
  // No default is given, so the first model is selected, and with no effort wished for it shows
  // `Med`. The two spans are joined without a space.
  await expect.element(trigger).toHaveTextContent('AlphaMed');
  await trigger.click();
  await expect.element(page.getByPlaceholder('Search models')).toHaveFocus();
  await userEvent.keyboard('second{Enter}');
  // Beta offers only `High`, so the effort changes along with the model.
  await expect.element(trigger).toHaveTextContent('BetaHigh');
  await expect.element(page.getByPlaceholder('Search models')).not.toBeInTheDocument();
});
