/*
 * Checks the small rules of the chat contracts: which triggers and command names their schemas
 * accept, when a slash command's handler runs, which chat a pane stands for and which requests a
 * permission renderer takes. The tests call the schemas and functions directly, without a kernel
 * or a window.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { chatRef, paneChatId, subagentChatId } from './chatPanes';
import { clientSlashCommandPoint, composerMentionPoint } from './composer';
import { withComposerContext, type ComposerContext } from './composerContext';
import { permissionRendererMatches } from './transcriptPoints';

// Gives `console.warn` back after the test that silences it.
afterEach(() => vi.restoreAllMocks());

test('one character starts a mention, but neither a slash nor a blank', () => {
  const starts = (trigger: string) => composerMentionPoint.metadata.safeParse({ trigger, title: 'Files' }).success;
  // The slash and the blank fail by the excluded characters, `''` and `'@@'` because exactly one
  // character is required.
  expect(['@', '#', '→', '/', ' ', '', '@@'].filter(starts)).toEqual(['@', '#', '→']);
});

test('a slash command has a name that can be typed', () => {
  const named = (name: string) => clientSlashCommandPoint.metadata.safeParse({ command: 'c', name }).success;
  expect(['pr-2', 'a_b', '2pr', 'a b', 'é', ''].filter(named)).toEqual(['pr-2', 'a_b']);
});

test('a slash command runs with a composer’s context only', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const context: ComposerContext = {
    workSessionId: null,
    chatId: null,
    directory: '/w',
    workspaceId: null,
    workspaceFolders: [],
    selection: {},
    running: false,
  };
  const handler = withComposerContext(({ directory }) => directory);
  expect(handler(context)).toBe('/w');
  expect(handler(undefined)).toBeUndefined();
  // The one warning comes from the call with `undefined`; the valid context passes silently.
  expect(warn).toHaveBeenCalledTimes(1);
});

test('a pane shows the chat of its reference, else the one that its metadata names', () => {
  const metadata = { chatId: 'parent', childSessionId: 'child' };
  expect(paneChatId({ object: chatRef('a'), metadata })).toBe('a');
  // A reference of another type is passed over for the metadata, whose empty `chatId` counts as
  // none.
  expect(paneChatId({ object: { type: 'vorn.work-sessions/file', id: '/x' }, metadata: { chatId: '' } })).toBeNull();
  expect(subagentChatId({ metadata })).toBe('child');
});

test('a permission renderer applies to its own tools and permissions, or to all when it names none', () => {
  const request = { permission: 'bash', toolKey: 'vorn.notebook/run' };
  // The last case fails because `bash` is the request's permission, not its tool key.
  const matches = [{}, { tools: ['vorn.notebook/run'] }, { permissions: ['bash'] }, { tools: ['bash'] }].map(
    (metadata) => permissionRendererMatches(metadata, request),
  );
  expect(matches).toEqual([true, true, true, false]);
});
