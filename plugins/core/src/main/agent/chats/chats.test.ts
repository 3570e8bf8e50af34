/*
 * Runs chats end to end on a started core and its agent server, with a small plugin that
 * contributes one tool. The tests act through the methods of the chats object, wait for events or
 * state to show what the agent did, and ask the server over HTTP for what the state does not hold,
 * such as permission rules and messages. Prompts that begin with an exclamation mark steer the
 * agent: `!tool` has it call the named tool with the given JSON, and `!slow` keeps it busy.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { PluginSdk } from '@vorn/kernel';
import { expect, it, vi } from 'vitest';
import { z } from 'zod';
import { chatsObject, defineTool, toolPoint, type ToolRunContext } from '../../../contracts';
import { temporaryFolder } from '../../testing/startCore';
import { otherPlugin, runCore } from '../../testing/runCore';

/** A plugin with a tool that notes who called it. */
function noteTaker(approval: 'auto' | 'ask') {
  // Shared by the tool and the test: it stays empty until the tool has really run, which is how a
  // test tells asking from running.
  const calls: { text: string; context: ToolRunContext }[] = [];
  const tool = defineTool({
    description: 'Notes a text.',
    input: z.strictObject({ text: z.string() }),
    run({ text }, context) {
      calls.push({ text, context });
      return 'noted';
    },
  });
  // The id `note` links the implementation to its contribution, which holds the title and the
  // approval. With the plugin's id it becomes the key `acme.notes/note` and the permission name
  // `zudovuz_acme_notes_note`.
  const plugin = otherPlugin(
    'acme.notes',
    { register: ({ extensions }: PluginSdk) => void extensions.implement(toolPoint, 'note', tool) },
    { 'vorn.core/tool': [{ id: 'note', title: 'Note', approval }] },
  );
  return { plugin, calls };
}

async function start(options: Parameters<typeof runCore>[0] = {}) {
  const { core, server } = await runCore(options);
  const chats = core.domainObjects.get(chatsObject)!;
  const events: string[] = [];
  // Listening starts before the connection, so that no early event is missed. 'updated' is left
  // out, as it would disturb the exact lists that the tests compare.
  for (const name of ['created', 'turn-started', 'turn-ended'] as const) chats.on(name, () => void events.push(name));
  await server.methods.connect();
  await vi.waitFor(() => expect(chats.getState().ready).toBe(true));
  const directory = join(temporaryFolder(), 'work');
  mkdirSync(directory);
  return {
    server,
    chats,
    events,
    directory,
    status: (id: string) => chats.getState().chats[id]?.activity.status,
    // Reads a path from the agent server itself, with the address and login that connecting
    // returns.
    async ask(path: string): Promise<unknown> {
      const { baseUrl, username, password } = await server.methods.connect();
      const authorization = `Basic ${btoa(`${username}:${password}`)}`;
      return (await fetch(baseUrl + path, { headers: { authorization } })).json();
    },
  };
}

it('lets a new chat into all folders of its workspace, and has it ask before tools that want it', async () => {
  const { chats, directory, ask } = await start({ plugins: [noteTaker('ask').plugin] });
  const folders = [
    { path: directory, isPrimary: true },
    { path: '/lib', isPrimary: false },
  ];
  const { id } = await chats.methods.create({ directory, workspaceFolders: folders });
  // An array must match in length too, so a rule for the primary folder would fail the test.
  expect(await ask(`/session/${id}`)).toMatchObject({
    permission: [
      { permission: 'external_directory', pattern: '/lib', action: 'allow' },
      { permission: 'external_directory', pattern: '/lib/*', action: 'allow' },
      { permission: 'zudovuz_acme_notes_note', pattern: '*', action: 'ask' },
    ],
  });
  const other = await chats.methods.create({ directory });
  // Index 1 would be a second rule. Without further folders, the ask for the tool is the only one
  // left.
  expect(await ask(`/session/${other.id}`)).not.toHaveProperty('permission.1');
});

it('tells a tool which chat and work session call it', async () => {
  const { plugin, calls } = noteTaker('auto');
  const { chats, directory, events, status } = await start({ plugins: [plugin] });
  const { id } = await chats.methods.create({ directory, workSessionId: 'session-1' });
  await chats.methods.prompt({
    chatId: id,
    parts: [{ type: 'text', text: '!tool zudovuz_acme_notes_note {"text":"milk"}' }],
  });
  // The full list is compared, so a second turn or a repeated event would fail as well.
  await vi.waitFor(() => expect(events).toEqual(['created', 'turn-started', 'turn-ended']));
  expect(status(id)).toBe('idle');
  expect(calls).toMatchObject([
    { text: 'milk', context: { chatId: id, workSessionId: 'session-1', callId: expect.any(String), external: false } },
  ]);
});

it('asks before a tool that wants it, and runs the tool once it is allowed', async () => {
  const { plugin, calls } = noteTaker('ask');
  const { chats, directory, events } = await start({ plugins: [plugin] });
  const { id } = await chats.methods.create({ directory });
  const said: unknown[] = [];
  chats.on('user-message', (message) => void said.push(message));
  const request = '!tool zudovuz_acme_notes_note {"text":"milk"}';
  // The blank part must not show in the reported text, which is expected to equal the request
  // alone.
  const parts = ['  ', request].map((text) => ({ type: 'text' as const, text }));
  await chats.methods.prompt({ chatId: id, parts });
  await vi.waitFor(() => expect(chats.getState().chats[id]?.activity.pendingPermissionIds).toHaveLength(1));
  expect(said).toMatchObject([{ chatId: id, text: request }]);
  const [permission] = await chats.methods.permissionRequests({ id });
  expect(permission).toMatchObject({ chatId: id, toolKey: 'acme.notes/note' });
  // The request is pending at this point, so a call noted now would mean that the tool ran without
  // permission.
  expect(calls).toEqual([]);
  await chats.methods.replyPermission({ chatId: id, permissionId: permission!.id, reply: 'once' });
  await vi.waitFor(() => expect(events).toContain('turn-ended'));
  expect(calls).toMatchObject([{ text: 'milk' }]);
});

it('forks a chat under the next title, with a note that tells the agent where it works now', async () => {
  const { chats, directory, events, ask } = await start();
  // Going from 9 to 10 shows that the number in the title is counted up as a number, not as a
  // single digit.
  const { id } = await chats.methods.create({ directory, title: 'A (fork #9)' });
  await chats.methods.prompt({ chatId: id, parts: [{ type: 'text', text: 'Hello' }] });
  await vi.waitFor(() => expect(events).toContain('turn-ended'));
  const messages = (await ask(`/session/${id}/message`)) as { info: { id: string } }[];
  const fork = await chats.methods.fork({ id, messageId: messages.at(-1)!.info.id });
  expect(fork.title).toBe('A (fork #10)');
  const copied = (await ask(`/session/${fork.id}/message`)) as { parts: { synthetic?: boolean; text?: string }[] }[];
  const notes = copied.flatMap(({ parts }) => parts.filter(({ synthetic }) => synthetic));
  // One entry means exactly one synthetic note in the whole copy, and 8 is its number of lines.
  expect(notes.map(({ text }) => text?.split('\n').length)).toEqual([8]);
});

it('leaves a working chat idle when the agent restarts, without the end of a turn', async () => {
  const { server, chats, directory, events, status } = await start();
  const { id } = await chats.methods.create({ directory });
  await chats.methods.prompt({ chatId: id, parts: [{ type: 'text', text: '!slow' }] });
  // The restart has to strike in the middle of a turn; without this wait the chat might not have
  // begun to work.
  await vi.waitFor(() => expect(status(id)).toBe('busy'));
  const seen: unknown[] = [];
  // Notes `ready` only when it differs from the last value seen, so repeated publications do not
  // lengthen the list.
  chats.subscribe(({ ready }) => {
    if (seen.at(-1) !== ready) seen.push(ready);
  });
  await server.methods.restart();
  await vi.waitFor(() => expect(chats.getState().ready).toBe(true));
  expect(status(id)).toBe('idle');
  expect(seen).toEqual([false, true]);
  // The chat went from busy to idle, yet nobody is told that the turn ended, because the agent
  // never finished it.
  expect(events).toEqual(['created', 'turn-started']);
});
