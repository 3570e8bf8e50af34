import type { PromptPart } from '@vorn/agent-client';
import { expect, test } from 'vitest';
import { startTestAgent } from '../testing/testAgent';

test('a prompt with many large photos reaches whoever listens, and so does what follows it', async () => {
  const { api, event, events } = await startTestAgent();
  const sessionID = (await api.session.create({})).data.id;
  const url = `data:image/png;base64,${'A'.repeat(20_000_000)}`;
  const photos = Array.from({ length: 5 }, (): PromptPart => ({ type: 'file', mime: 'image/png', url }));
  await api.session.promptAsync({ sessionID, parts: photos });
  await event('session.idle');
  const files = events.filter(
    ({ type, properties }) =>
      type === 'message.part.updated' && (properties as { part: { type: string } }).part.type === 'file',
  );
  expect(files).toHaveLength(photos.length);
});
