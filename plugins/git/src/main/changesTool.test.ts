/*
 * Checks the Changes tool against fake domain objects that are looked up by id. The fake pane
 * records what it is opened with, so the tests compare both the answer to the agent and the
 * metadata for the pane. Refusals are checked by their wording, since that is what the agent gets
 * to read.
 */
import { panesObject, workSessionsObject, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { createChangesTool } from './changesTool';

const opened: { metadata?: Record<string, string> }[] = [];
/**
 * The three cases differ in what may be shown: the folders of the workspace, a copy with its own
 * branch, and a directory without any workspace.
 */
const sessions: Record<string, object> = {
  plain: { workspaceId: 'w', branch: null, directory: '/elsewhere' },
  copy: { workspaceId: 'w', branch: 'b', directory: '/copies/b' },
  alone: { workspaceId: null, branch: null, directory: '/alone' },
};
const folders = [
  { path: '/app', isPrimary: true },
  { path: '/lib', isPrimary: false },
];
const objects: Record<string, object> = {
  [panesObject.id]: { methods: { open: async (input: object) => (opened.push(input), { id: 'pane' }) } },
  [workSessionsObject.id]: { lookup: (id: string) => sessions[id] ?? null },
  [workspacesObject.id]: { lookup: () => ({ folders }) },
};
const tool = createChangesTool({ domainObjects: { get: ({ id }: { id: string }) => objects[id] ?? null } } as never);
const show = async (path?: string, workSessionId: string | null = 'plain') =>
  tool.run({ ...(path !== undefined && { path }) }, { workSessionId } as never);

test('a file is shown in the folder that holds it, also a second time', async () => {
  opened.length = 0;
  expect(await show('src/a.ts')).toEqual({
    workSessionId: 'plain',
    paneId: 'pane',
    workspaceDirectory: '/app',
    relativePath: 'src/a.ts',
  });
  await show('/app/src/a.ts');
  const [first, second] = opened.map(({ metadata }) => metadata);
  expect(first).toMatchObject({ workspaceDirectory: '/app', revealPath: 'src/a.ts' });
  // The absolute path leads to the same folder and file as the relative one, so only revealRequest
  // may differ between the two calls.
  expect(second).toEqual({ ...first, revealRequest: expect.not.stringMatching(first?.['revealRequest'] ?? '') });
});

test('a session with a copy of its own shows that; a folder is shown without a file; no path leaves the pane as it is', async () => {
  opened.length = 0;
  expect(await show('a.ts', 'copy')).toMatchObject({ workspaceDirectory: '/copies/b', relativePath: 'a.ts' });
  // The trailing slash leaves an empty relative path, so relativePath is missing from the answer
  // and revealPath from the metadata.
  expect(await show('/lib/')).toEqual({ workSessionId: 'plain', paneId: 'pane', workspaceDirectory: '/lib' });
  expect(await show()).toEqual({ workSessionId: 'plain', paneId: 'pane' });
  expect(opened[1]?.metadata).not.toHaveProperty('revealPath');
  // The key itself has to be absent, not merely undefined.
  expect(opened[2]).not.toHaveProperty('metadata');
});

test.each([
  ['a.ts', null, 'requires an originating Vorn chat session'],
  ['a.ts', 'alone', 'This chat has no workspace folders'],
  ['/etc/hosts', 'plain', `"/etc/hosts" is outside this chat's workspace folders: /app, /lib.`],
])('%s for the session %s is refused in words', async (path, workSessionId, message) => {
  await expect(show(path, workSessionId)).rejects.toThrow(message);
});
