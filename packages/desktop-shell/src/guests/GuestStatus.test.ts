import { PassThrough } from 'node:stream';
import { expect, test, vi } from 'vitest';
import { DevToolsPipe } from '../browser/DevToolsPipe';
import type { GuestState } from '../DesktopShell';
import { GuestStatus } from './GuestStatus';

interface Command {
  id: number;
  method: string;
  params: unknown;
}

/** A browser that answers only when it is told to, so that a busy one can be played. */
function startBrowser() {
  const [input, output] = [new PassThrough(), new PassThrough()];
  const commands: Command[] = [];
  input.on('data', (data: Buffer) => commands.push(JSON.parse(String(data).slice(0, -1)) as Command));
  const { browser } = new DevToolsPipe(input, output);
  const states: GuestState[] = [];
  const status = new GuestStatus(true, { changed: (state) => states.push(state), navigated: () => {} });
  status.follow(browser, 'main', () => {});
  const event = (method: string, params: object) => ({ method, params: { frameId: 'main', ...params } });
  return {
    status,
    states,
    commands,
    begin: event('Page.frameStartedLoading', {}),
    arrive: event('Page.frameNavigated', { frame: { id: 'main', url: 'http://site.example/' } }),
    end: event('Page.frameStoppedLoading', {}),
    /** All at once, as when the program had no time to read. */
    tell: (...messages: object[]) => output.write(messages.map((message) => `${JSON.stringify(message)}\0`).join('')),
    /** What the commands that wait get for an answer. `value` and `objectId` are those of whatever is evaluated. */
    answers: (result: { value?: unknown; objectId?: string }) =>
      commands.splice(0).map(({ id, method }) => ({
        id,
        result:
          method === 'Page.getNavigationHistory'
            ? { currentIndex: 0, entries: [{ url: 'http://site.example/' }] }
            : method === 'Page.getLayoutMetrics'
              ? { cssVisualViewport: { zoom: 1 } }
              : { result },
      })),
  };
}

test('a page that has loaded before the program hears of its beginning keeps its title', async () => {
  const { status, states, commands, begin, arrive, end, tell, answers } = startBrowser();
  tell(begin, arrive);
  await vi.waitFor(() => expect(commands.length).toBeGreaterThan(1));
  status.change({ title: 'News' });
  // When it began there was nothing in it.
  tell(...answers({ value: true, objectId: 'the document' }), end);
  await vi.waitFor(() => expect(commands.length).toBeGreaterThan(1));
  tell(...answers({ value: false }));
  await vi.waitFor(() => expect(status.state.isLoading).toBe(false));
  expect(states.filter(({ failure }) => failure !== undefined)).toEqual([]);
  expect(status.state.title).toBe('News');
});
