/*
 * Checks in a real browser that the frame's action is withdrawn as soon as a source turns busy,
 * using a minimal source and a frame built from `useSourceScreenReport`.
 */
import type { Workspace, WorkspaceSourceProps } from '@vorn/plugin-work-sessions/contracts';
import { Button } from '@vorn/ui';
import { Folder } from 'lucide-react';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useSourceScreenReport, WorkspaceSourceChoice } from './WorkspaceSourceChoice';

test('a double click makes one workspace, also when the window is too busy to disable the button between the clicks', async () => {
  let made = 0;
  const Source = ({ children: present }: WorkspaceSourceProps) => {
    const [busy, setBusy] = useState(false);
    const make = () => {
      made += 1;
      setBusy(true);
    };
    // The screen never calls itself disabled, so only `busy` can stop the second click.
    return present({ busy, primary: { label: 'Create', disabled: false, onClick: make }, body: null });
  };
  const source = { key: 'trial', title: 'Trial', description: '', implementation: { icon: Folder, Component: Source } };
  const host = {
    origin: 'dialog',
    appearance: 'outlined',
    defaultLocation: undefined,
    canPickDirectories: false,
    pickLocation: async () => undefined,
    onCreated: (_workspace: Workspace) => {},
  } as const;
  const Frame = () => {
    const { screen, runPrimary, reset, report } = useSourceScreenReport();
    return (
      <>
        <WorkspaceSourceChoice source={source} host={host} report={report} onChangeSource={reset} />
        <Button disabled={screen?.isBusy} onClick={runPrimary}>
          {screen?.primary?.label}
        </Button>
      </>
    );
  };
  await render(<Frame />);
  const create = page.getByRole('button', { name: 'Create' });
  // The label arrives with the first report, so finding the button by name also means that its
  // action is in place.
  await expect.element(create).toBeEnabled();
  const button = create.element() as HTMLButtonElement;
  // Clicks that wait in the browser come one right after the other.
  button.click();
  // Yields to microtasks only, in which React can render the busy source and run the effect that
  // empties the action. Waiting for the disabled button here would miss the case that is tested.
  await Promise.resolve();
  button.click();
  await expect.element(create).toBeDisabled();
  expect(made).toBe(1);
});
