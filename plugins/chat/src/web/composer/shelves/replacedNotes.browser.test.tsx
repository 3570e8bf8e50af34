/*
 * Plays through the loss of a chosen agent in a browser: choose one, draw again with a catalog
 * that lacks it, read the note, then make it go. The selection comes from the same hooks and
 * context that ReplacedAgentNote reads, so the note appears through a changed catalog and not
 * through a value set by hand.
 */
import { useAui } from '@assistant-ui/react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { AgentSelectionContext } from '../../selection/agentSelection';
import { buildAgentList } from '../../selection/agents';
import { useChatAgentSelectionState, usePaneSelections } from '../../selection/useSelectionState';
import { openChatWindow } from '../../testing/openChatWindow';
import { ReplacedAgentNote } from './replacedNotes';

test.each(['OK', 'Send'])('whose agent is removed learns who gets the next words, until %s', async (end) => {
  const Chat = await openChatWindow();
  // The names stand for the catalog, so drawing again with fewer names removes an agent while the
  // selection state stays mounted.
  function Composer({ names }: { names: string[] }) {
    const aui = useAui();
    const pane = usePaneSelections({ paneId: 'p', workSessionId: 's' }, undefined, true);
    const catalog = buildAgentList(names.map((name) => ({ name, mode: 'primary' })));
    const selection = useChatAgentSelectionState(pane, catalog);
    return (
      <AgentSelectionContext value={{ ...selection, catalog, isCatalogPending: false, isCatalogError: false }}>
        <ReplacedAgentNote />
        <button onClick={() => selection.setAgent('strict-reviewer')}>Choose the reviewer</button>
        <button onClick={() => aui.thread().append('Hello')}>Send</button>
      </AgentSelectionContext>
    );
  }
  const view = (...names: string[]) => (
    <Chat thread={{}}>
      <Composer names={names} />
    </Chat>
  );
  const { rerender } = await render(view('build', 'strict-reviewer'));
  await page.getByRole('button', { name: 'Choose the reviewer' }).click();
  // The chosen agent is still in the catalog here, so there must be no note yet.
  expect(page.getByRole('status').elements()).toEqual([]);
  await rerender(view('build'));
  // The agent named build is expected to read as Code, its display name.
  const note = page.getByText('The agent Strict Reviewer is no longer available. Your next message goes to Code.');
  await expect.element(note).toBeVisible();
  await page.getByRole('button', { name: end }).click();
  await expect.element(note).not.toBeInTheDocument();
});
