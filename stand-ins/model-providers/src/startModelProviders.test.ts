/*
 * Starts servers, posts requests to them over HTTP and asserts on the status and usage they
 * recorded, not on the text of the answer. Each test starts its own servers and has them closed
 * when it finishes, so no cache or count of faults carries over.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startModelProviders } from './index';

async function start() {
  const running = await startModelProviders({ pace: 0 });
  onTestFinished(() => running.close());
  const ask = async (path: string, body: object) => {
    const headers = { authorization: 'Bearer key', 'x-api-key': 'key' };
    const answer = await fetch(running.url + path, { method: 'POST', headers, body: JSON.stringify(body) });
    await answer.text();
    // The last record belongs to this request only while requests to one server run one after
    // another, so the tests await each call.
    return running.requests.at(-1);
  };
  return { ...running, ask };
}

test('each server has its own cache, and counts what a request has in common with an earlier one', async () => {
  const [one, other] = [await start(), await start()];
  const marked = { type: 'text', text: 'word '.repeat(2000), cache_control: { type: 'ephemeral' } };
  const request = (text: string, system: object) => ({
    model: 'claude-opus-5-5',
    max_tokens: 100,
    stream: true,
    system: [system],
    messages: [{ role: 'user', content: text }],
  });
  const usageAt = async ({ ask }: typeof one, text: string, system: object = marked) =>
    (await ask('/anthropic/v1/messages', request(text, system)))?.usage;

  // A precision of -3 allows a difference of less than 500, so between 2000 and 3000 tokens pass.
  expect(await usageAt(one, 'say a')).toMatchObject({ cached: 0, written: expect.closeTo(2500, -3) });
  expect(await usageAt(one, 'say b')).toMatchObject({ cached: expect.closeTo(2500, -3), written: 0 });
  expect(await usageAt(other, 'say b')).toMatchObject({ cached: 0 });
  expect(await usageAt(other, 'say c', { type: 'text', text: 'unmarked '.repeat(2000) })).toMatchObject({ written: 0 });
});

test('a large picture counts as little', async () => {
  const { ask } = await start();
  const picture = `data:image/png;base64,iVBORw0KGgo${'A'.repeat(10_000_000)}`;
  const messages = [{ role: 'user', content: [{ type: 'image_url', image_url: { url: picture } }] }];
  const request = await ask('/xai/v1/chat/completions', { model: 'grok-4.5', stream: true, messages });
  // Here the difference must stay below 50, so ten million characters of picture data have to
  // count as fewer than 100 tokens.
  expect(request).toMatchObject({ status: 200, usage: { input: expect.closeTo(50, -2) } });
});

test('a fault comes as often as the prompt says, at each server', async () => {
  const [one, other] = [await start(), await start()];
  const request = { model: 'local-model', stream: true, messages: [{ role: 'user', content: 'fault down 2' }] };
  const statusAt = async ({ ask }: typeof one) => (await ask('/plain/v1/chat/completions', request))?.status;

  // The awaits run in order: two faults, then success.
  expect([await statusAt(one), await statusAt(one), await statusAt(one)]).toEqual([503, 503, 200]);
  expect(await statusAt(other)).toBe(503);
});
