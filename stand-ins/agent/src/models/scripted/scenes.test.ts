/*
 * Plays the scripted model's scenes in a test agent and checks what they leave behind: tool calls,
 * message parts, permission requests and text. Each test starts an agent of its own, so no state
 * passes between them.
 */
import { expect, test } from 'vitest';
import { callsOf, messagesOf, startTestAgent, textOf } from '../../testing/testAgent';

// The calls are compared in order and number, so a step added to a scene has to be added here as
// well.
test.each([
  ['reading', ['glob completed', 'read completed', 'read completed', 'grep completed']],
  ['editing', ['glob completed', 'list completed', 'write completed', 'edit completed', 'bash completed']],
  ['image', ['bash completed', 'read completed']],
  ['todos', Array(4).fill('todowrite completed')],
])('the scene !%s plays to its end', async (scene, calls) => {
  const agent = await startTestAgent({ git: true, files: { 'a.txt': 'the first', 'b.txt': 'the second' } });
  const sessionID = await agent.say(`!${scene}`);
  expect((await callsOf(agent, sessionID)).map(({ tool, status }) => `${tool} ${status}`)).toEqual(calls);
  expect(await textOf(agent, sessionID)).not.toBe('');
});

test('a picture is seen by its reader and listed among the changes', async () => {
  const agent = await startTestAgent({ git: true });
  const sessionID = await agent.say('!image');
  const parts = (await messagesOf(agent, sessionID)).flatMap((message) => message.parts);
  expect(parts.find(({ type }) => type === 'patch')).toMatchObject({ files: [`${agent.folder.path}/sample.png`] });
  // The first call is the command; the second is the reading, which carries the picture as a data
  // URL.
  const [, read] = await callsOf(agent, sessionID);
  expect(read).toMatchObject({ attachments: [{ mime: 'image/png', url: expect.stringMatching(/^data:image\/png/) }] });
});

test('an answer can hold a picture of its own', async () => {
  const agent = await startTestAgent();
  const sessionID = await agent.say('!picture');
  const parts = (await messagesOf(agent, sessionID)).flatMap((message) => message.parts);
  expect(parts.find(({ type }) => type === 'file')).toMatchObject({ mime: 'image/png', filename: 'chart.png' });
});

test('the five kinds of permission requests are asked, whatever the rules say', async () => {
  const agent = await startTestAgent();
  // Not awaited yet, because the requests have to be answered while the scene is still playing.
  const done = agent.say('!permissions');
  const seen: string[] = [];
  while (seen.length < 5) {
    // Requests already answered are passed over by their ID, so each turn of the loop takes a new
    // one.
    const request = await agent.event('permission.asked', ({ id }) => !seen.includes(id));
    seen.push(request.id);
    await agent.api.permission.reply({ requestID: request.id, reply: 'once' });
  }
  await done;
  // Keeps only the requests, in the order they were asked. The list has to match in length too, so
  // a sixth would fail the test.
  const asked = agent.events.flatMap((event) => (event.type === 'permission.asked' ? event.properties : []));
  expect(asked).toMatchObject([
    { always: ['echo *'] },
    { always: [] },
    { metadata: { sandboxEscalation: true } },
    { metadata: { configProtected: true } },
    { metadata: { skillShell: true } },
  ]);
});

test('blocks happen one after the other, also those that call no tool', async () => {
  const agent = await startTestAgent({ files: { 'a.txt': 'x' } });
  const sessionID = await agent.say(
    '!say one\n\n!pace 0\n\n!tool glob {"pattern":"*"}\n\n!sleep 1\n\n!say two\n\n!say three',
  );
  expect(await callsOf(agent, sessionID)).toHaveLength(1);
  // The expected text starts after the tool call, so the `one` said before it is missing.
  expect(await textOf(agent, sessionID)).toBe('two\n\nthree');
});
