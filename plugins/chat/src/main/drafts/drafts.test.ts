import { expect, test } from 'vitest';
import { draftsObject } from '../../contracts';
import { startChatMain, workSession } from '../testing/startChatMain';

test('each pane, the session and the New Session page keep texts of their own', async () => {
  const { get, sessions } = await startChatMain({ sessions: [workSession('s'), workSession('t')] });
  const { methods, getState } = get(draftsObject);
  await methods.setText({ workSessionId: 's', text: 'for whoever' });
  await methods.setText({ workSessionId: 's', paneId: 'p', text: 'for the pane' });
  await methods.setText({ workSessionId: 't', paneId: 'p', text: 'other session' });
  await methods.setText({ text: 'new' });
  await methods.setText({ workSessionId: 's', text: '' });
  expect(getState()).toEqual({
    drafts: { s: { text: '', panes: { p: 'for the pane' } }, t: { text: '', panes: { p: 'other session' } } },
    newSession: 'new',
  });

  sessions.setState({ workSessions: [workSession('s')] });
  await methods.setText({ text: '' });
  expect(getState()).toEqual({ drafts: { s: { text: '', panes: { p: 'for the pane' } } } });
  await methods.setText({ workSessionId: 's', paneId: 'p', text: '' });
  expect(getState().drafts).toEqual({});
});
