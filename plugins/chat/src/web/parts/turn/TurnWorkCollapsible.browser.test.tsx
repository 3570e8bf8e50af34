import { Collapsible } from '@vorn/ui';
import { useEffect } from 'react';
import { expect, it, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { CollapsibleScope, useCollapsibleState } from '../activity-view/collapsibleMemory';
import { TurnWorkCollapsible } from './TurnWorkCollapsible';

const onMount = vi.fn();

function Step() {
  useEffect(() => onMount(), []);
  const [isOpen = false, setOpen] = useCollapsibleState('step');
  return (
    <Collapsible open={isOpen}>
      <button type="button" onClick={() => setOpen(!isOpen)}>
        Step
      </button>
    </Collapsible>
  );
}

const turn = (isWorking: boolean, isInterrupted = false) => (
  <CollapsibleScope scope="message">
    <TurnWorkCollapsible timing={{ startedAt: 0, completedAt: 65_000 }} indices={[]} {...{ isWorking, isInterrupted }}>
      <Step />
    </TurnWorkCollapsible>
  </CollapsibleScope>
);

it('folds the work when the turn ends, and not before', async () => {
  const screen = await render(turn(true));
  const step = screen.getByRole('button', { name: 'Step' });
  await expect.element(step).toBeVisible();
  onMount.mockClear();
  await screen.rerender(turn(false));
  await expect.element(step).not.toBeInTheDocument();
  // The steps were not drawn anew, so that what was live in them went on while they folded.
  expect(onMount).not.toHaveBeenCalled();
  await screen.getByRole('button', { name: 'Worked for 1m 5s' }).click();
  await expect.element(step).toBeVisible();
});

it('stays open while a step inside stands open', async () => {
  const screen = await render(turn(true));
  const step = screen.getByRole('button', { name: 'Step' });
  await step.click();
  await screen.rerender(turn(false, true));
  const toggle = screen.getByRole('button', { name: 'You stopped after 1m 5s' });
  // It would fold one frame after the end.
  for (const _frame of [1, 2, 3]) await new Promise(requestAnimationFrame);
  await expect.element(toggle).toHaveAttribute('aria-expanded', 'true');
  await expect.element(step).toBeVisible();
});
