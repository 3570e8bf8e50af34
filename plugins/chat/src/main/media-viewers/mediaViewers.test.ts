/*
 * Checks how long viewers keep their media, with fake timers for the wait and a pane list that the
 * tests set themselves.
 */
import type { Pane } from '@vorn/plugin-work-sessions/contracts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MEDIA_PANE_KIND, type MediaItem, mediaViewersObject } from '../../contracts';
import { startChatMain } from '../testing/startChatMain';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const viewer = (id: string): Pane => ({ id, kind: MEDIA_PANE_KIND, title: '', metadata: {}, ordinal: 1 });
const diagram: MediaItem = { kind: 'mermaid', id: 'm', code: 'graph TD', label: 'Plan' };
const at = (paneId: string) => ({ workSessionId: 's', paneId });

test('media wait a minute for their pane and go with it', async () => {
  const { get, panes } = await startChatMain();
  const { methods } = get(mediaViewersObject);
  expect(await methods.show({ ...at('p'), items: [diagram] })).toEqual({ revision: 1 });
  // No pane ever comes for this one, so its wait runs out below.
  await methods.show({ ...at('never'), items: [diagram] });
  panes.setState({
    byWorkSession: { s: { panes: [viewer('p')], activePaneId: null, layout: null, arrangement: 'tiles' } },
  });
  // Exactly the time of grace. 'p' got its pane before, which ended its wait.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await methods.items(at('p'))).toEqual([diagram]);
  expect(await methods.items(at('never'))).toBeNull();
  panes.setState({ byWorkSession: {} });
  expect(await methods.items(at('p'))).toBeNull();
});

test('viewers left open in the last run are closed', async () => {
  const { panes } = await startChatMain({ panes: { s: [viewer('p'), { ...viewer('q'), kind: 'vorn.files/file' }] } });
  // Lets the closing, which is asynchronous, finish. The pane of another kind stays.
  await vi.advanceTimersByTimeAsync(0);
  expect(panes.state.byWorkSession.s?.panes.map(({ id }) => id)).toEqual(['q']);
});

test('when memory runs short, the viewer used longest ago loses its media', async () => {
  const { methods, getState } = (await startChatMain()).get(mediaViewersObject);
  const image = { kind: 'image', id: 'i', src: `data:image/png,${'x'.repeat(14_000_000)}` } as const;
  // Seven images make about 98 million characters, just under the budget of 100,663,296. An eighth
  // makes 112 million, so one has to go.
  for (let index = 1; index <= 7; index++) await methods.show({ ...at(`p${index}`), items: [image] });
  // Reading counts as use: 'p1' moves to the end of the line, and 'p2' is now the oldest.
  await methods.items(at('p1'));
  await methods.show({ ...at('p8'), items: [image] });
  expect(Object.keys(getState().viewers)).toEqual(['s/p1', 's/p3', 's/p4', 's/p5', 's/p6', 's/p7', 's/p8']);
});
