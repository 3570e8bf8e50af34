/*
 * Drives GuestPictures with hand-made sessions in place of a browser. The sessions record the
 * commands they are sent or keep the frame listener, so that a test can push pictures itself.
 * Covered are asking again after a refusal, the queue of three pictures, and the fresh start after
 * pictures that overlapped.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { GuestPictures } from './GuestPictures';

test('a page that refuses to be drawn while it takes the place of another is asked again, until nobody looks', async () => {
  const commands: string[] = [];
  let refuses = true;
  const session = {
    isOpen: true,
    on: () => () => {},
    async send(method: string) {
      if (!method.endsWith('Screencast')) return;
      // Thrown before the command is recorded, so the list holds only what was accepted.
      if (refuses) throw new Error('Not attached to an active page');
      commands.push(method);
    },
    trySend: async () => {},
  };
  const pictures = new GuestPictures(1, () => {});
  const send = vi.spyOn(session, 'send');
  pictures.resize({ width: 400, height: 300, pixelRatio: 1 });
  pictures.setShown(true);
  await pictures.follow(session as unknown as DevToolsSession, 1);
  await vi.waitFor(() => expect(send).toHaveBeenCalledWith('Page.startScreencast', expect.anything()));
  // Looking away and back meanwhile asks for nothing twice.
  pictures.setShown(false);
  // The update loop is still asking, so both calls return at once and its next round sees only the
  // latest wish.
  pictures.setShown(true);
  refuses = false;
  await vi.waitFor(() => expect(commands).toEqual(['Page.startScreencast']));
  pictures.setShown(false);
  await vi.waitFor(() => expect(commands).toEqual(['Page.startScreencast', 'Page.stopScreencast']));
});

test('who is slow to draw gets the newest picture next, and none of another page holds it up', async () => {
  const shown: string[] = [];
  const pictures = new GuestPictures(1, (picture) => shown.push(picture.toString()));
  const open = async () => {
    let draw: (frame: object) => void = () => {};
    const on = (_: string, listener: typeof draw) => (draw = listener);
    const session = { isOpen: true, on, send: async () => ({}), trySend: async () => {} };
    await pictures.follow(session as unknown as DevToolsSession, 1);
    return (name: string) => draw({ data: Buffer.from(name).toString('base64'), sessionId: 1, metadata: {} });
  };
  const draw = await open();
  for (const name of ['1', '2', '3', '4', '5']) draw(name);
  // Three pictures may be undrawn. The fourth waits, and the fifth takes its place.
  expect(shown).toEqual(['1', '2', '3']);
  // Now 3 - 1 = 2 are undrawn, so the waiting picture 5 goes out, as number 4.
  pictures.drawn(1);
  expect(shown).toEqual(['1', '2', '3', '5']);
  const drawNext = await open();
  // Following another page counts all four as drawn, so this one need not wait.
  drawNext('next page');
  pictures.drawn(2);
  expect(shown.slice(4)).toEqual(['next page']);
});

test('after pictures that were on their way together the browser is asked for one more, as it drops some, and for no other', async () => {
  const commands: string[] = [];
  let draw: (frame: object) => void = () => {};
  const session = {
    isOpen: true,
    on: (_: string, listener: typeof draw) => (draw = listener),
    send: async (method: string) => void commands.push(method),
    trySend: async () => {},
  };
  const pictures = new GuestPictures(1, () => {});
  // Set directly, since resize would itself make the pictures begin anew and add commands.
  pictures.size = { width: 400, height: 300, pixelRatio: 1 };
  pictures.setShown(true);
  await pictures.follow(session as unknown as DevToolsSession, 1);
  // The browser gives the time of a picture in seconds.
  const take = (takenAt: number) => draw({ data: '', sessionId: 1, metadata: { timestamp: takenAt / 1000 } });
  const start = Date.now();
  vi.useFakeTimers({ now: start });
  onTestFinished(() => void vi.useRealTimers());
  take(start);
  await vi.advanceTimersByTimeAsync(1000);
  expect(commands).toEqual(['Page.startScreencast']);
  take(start + 990);
  // Taken at 995 but the one before arrived at 1000, so the two were on their way together. After
  // 200 ms of stillness that causes one stop and one start. The picture of 1990 is later than the
  // last arrival and causes none.
  take(start + 995);
  await vi.advanceTimersByTimeAsync(1000);
  take(start + 1990);
  await vi.advanceTimersByTimeAsync(1000);
  expect(commands).toEqual(['Page.startScreencast', 'Page.stopScreencast', 'Page.startScreencast']);
});
