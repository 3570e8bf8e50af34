/*
 * Checks that entries in the onboarding step survive both its unmounting and a change of the
 * source.
 */
import { KernelProvider } from '@vorn/kernel/react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openSessionWindow } from '../../../testing/openSessionWindow';
import { WorkspaceOnboardingStep } from './WorkspaceOnboardingStep';

test('the form is as it was left when the person comes back from another step or another start', async () => {
  const { kernel } = await openSessionWindow({ sessions: {} });
  const step = (
    <KernelProvider kernel={kernel}>
      <WorkspaceOnboardingStep next={() => {}}>{({ body }) => body}</WorkspaceOnboardingStep>
    </KernelProvider>
  );
  // A locator searches anew at each use, so this one serves both renders.
  const name = page.getByLabelText('Workspace name');
  const first = await render(step);
  await page.getByText('Local folder').click();
  await name.fill('compass');
  await page.getByText('New folder').click();
  // Drops the component's own state; what the second render shows comes from the module's
  // `latestChoice`.
  await first.unmount();

  await render(step);
  await expect.element(name).toHaveValue('compass');
  await expect.element(page.getByRole('button', { name: 'New folder' })).toHaveAttribute('aria-pressed', 'true');
  // Returns to the list of sources, after which opening the same source must bring the name back.
  await page.getByRole('button', { name: 'Change how to start' }).click();
  await page.getByText('Local folder').click();
  await expect.element(name).toHaveValue('compass');
});
