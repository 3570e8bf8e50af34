/*
 * Helps browser tests with panes of a kind that the test itself defines. openOwnPaneWindow builds
 * on openSessionWindow, registers the kind, draws the window and adds a way to open such a pane by
 * command; openByMenu does the same through the tab menu and needs that window on the screen. The
 * other two supply a pane that loads late and a prompt field for the start page.
 */
import type { RendererKernel } from '@vorn/kernel/window';
import {
  type PaneKindImplementation,
  paneKindPoint,
  type PaneProps,
  sessionsWindowObject,
  workSessionStarterPoint,
  type WorkSessionStarterProps,
} from '@vorn/plugin-work-sessions/contracts';
import { lateView } from '@vorn/ui';
import type { ComponentType } from 'react';
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openSessionWindow } from './openSessionWindow';
import { sessionPanes } from './sessionPanes';

/**
 * Made up of the plugin id and the id under which the kind is added below; all three have to
 * change together.
 */
export const OWN_KIND = 'vorn.trial/own';

/** A session with one pane, where panes of the test's own kind can be opened, beside another session. */
export async function openOwnPaneWindow(
  component: ComponentType<PaneProps>,
  metadata: { keepAlive?: boolean } = {},
  implementation: Pick<PaneKindImplementation, 'keepWords' | 'canClose'> = {},
) {
  await page.viewport(1224, 760);
  const opened = await openSessionWindow({ sessions: { s: sessionPanes(['a']), other: sessionPanes(['x']) } });
  const { extensions, domainObjects } = opened.kernel.sdkFor('vorn.trial');
  // Added before the window is drawn, so the kind is already there at the first render.
  extensions.add(
    paneKindPoint,
    { id: 'own', title: 'Own', ...metadata },
    { component, icon: () => null, ...implementation },
  );
  await render(opened.view);
  await opened.show('s');
  // Opening a session moves the focus, so the helper waits until that has settled. A test that
  // went on earlier could lose its own focus to this pane.
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  return {
    ...opened,
    openByCommand: () => domainObjects.get(sessionsWindowObject)!.methods.openPane({ kind: OWN_KIND }),
  };
}

export async function openByMenu() {
  await page.getByRole('button', { name: 'Add tab', exact: true }).click();
  // Finds the entry by the title "Own" given above.
  await page.getByRole('menuitem', { name: 'Own' }).click();
}

/** A pane whose code comes when the test says so. */
export function createLatePane(
  Late: ComponentType<PaneProps> = ({ keyboardRef }) => <textarea ref={keyboardRef} aria-label="Late" />,
) {
  // The promise runs its function at once, so the real resolver has replaced this empty one before
  // the object below is built. That is why arrive can be returned as a plain value.
  let arrive = () => {};
  const whenLoaded = new Promise<typeof Late>((resolve) => (arrive = () => resolve(Late)));
  return { component: lateView(() => whenLoaded), arrive };
}

/** A field on the New Session page. */
export function addPrompt(kernel: RendererKernel) {
  const starter = ({ keyboardRef }: WorkSessionStarterProps) => <textarea ref={keyboardRef} aria-label="Prompt" />;
  kernel.sdkFor('vorn.trial').extensions.add(workSessionStarterPoint, { id: 'starter', title: 'Prompt' }, starter);
}
