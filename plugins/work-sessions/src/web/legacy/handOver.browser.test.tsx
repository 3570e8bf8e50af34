/*
 * Fills local storage with panels in the earlier format, opens a window on sessions and checks
 * which panes are stored afterwards. A second window with fresh sessions then shows that the
 * hand-over is not repeated.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { openSessionWindow } from '../../testing/openSessionWindow';
import { createPane, sessionPanes } from '../../testing/sessionPanes';

test('the panes of the earlier app open again once, except where a session has others by now', async () => {
  onTestFinished(() => localStorage.clear());
  const tab = (instanceId: string, definitionId: string, more = {}) => ({ instanceId, definitionId, ...more });
  // Session s mixes usable tabs with an unknown kind and an entry that is no object; only t and p
  // should survive, and the number in size should be dropped from the metadata.
  const bySessionId = {
    s: {
      tabs: [
        tab('t', 'terminal.terminal', { title: 'Build', metadata: { directory: '/x', size: 4 } }),
        tab('gone', 'game.game'),
        tab('p', 'vorn-ui.plan'),
        'damaged',
      ],
      activeTabId: 'p',
      arrangement: 'carousel',
      planAnchorCallId: 'call',
    },
    closed: { chatPaneOpen: false, tabs: [tab('f', 'files.files')] },
    changed: { tabs: [tab('x', 'files.files')] },
  };
  localStorage.setItem('vorn-ui:right-panel-state:v3', JSON.stringify({ state: { bySessionId } }));
  const own = (id: string) => createPane(`agent:${id}`, { kind: 'vorn.chat/agent' });
  // Built anew for each window, so the second one starts with the agent pane alone in s.
  const sessions = () => ({
    s: sessionPanes([own('s')]),
    closed: sessionPanes([own('closed')]),
    changed: sessionPanes([own('changed'), 'new']),
  });
  const { stored } = await openSessionWindow({ sessions: sessions() });
  await vi.waitFor(() => expect(stored('s').arrangement).toBe('carousel'));
  expect(stored('s').activePaneId).toBe('p');
  expect(stored('s').panes).toMatchObject([
    { id: 'agent:s', kind: 'vorn.chat/agent' },
    { id: 't', kind: 'vorn.terminal/terminal', title: 'Build', metadata: { directory: '/x' } },
    { id: 'p', kind: 'vorn.chat/plan', title: 'Pane', metadata: { planAnchorCallId: 'call' } },
  ]);
  await vi.waitFor(() => expect(stored('closed').panes.map(({ id }) => id)).toEqual(['f']));
  // Two panes mean the session was already changed, so the stored tab x must not appear.
  expect(stored('changed').panes.map(({ id }) => id)).toEqual(['agent:changed', 'new']);

  const later = await openSessionWindow({ sessions: sessions() });
  // Nothing signals that a hand-over did not happen, so the test gives it 100 ms before counting.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(later.stored('s').panes).toHaveLength(1);
});
