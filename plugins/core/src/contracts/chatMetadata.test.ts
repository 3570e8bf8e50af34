/*
 * Pins how a chat's stamp is written to and read back from the server's free metadata record. The
 * cases cover the round trip, the precedence of the newer key over the older one, and input of the
 * wrong shape, which the readers must answer with undefined or an empty list instead of throwing.
 */
import { expect, test } from 'vitest';
import {
  hasZudovuzMetadata,
  metadataWorkSessionId,
  metadataWorkspaceFolders,
  metadataWorkspaceId,
  metadataWorktreeBranch,
  withWorktreeBranch,
  zudovuzChatMetadata,
} from './chatMetadata';

const folders = [
  { path: '/code/app', isPrimary: true },
  { path: '/code/docs', isPrimary: false },
];

test('a chat keeps what it was stamped with', () => {
  const metadata = zudovuzChatMetadata({
    workspaceId: 'w',
    workspaceFolders: folders,
    worktreeBranch: 'fix/it',
    workSessionId: 's',
  });
  expect(metadataWorkspaceId(metadata)).toBe('w');
  expect(metadataWorkSessionId(metadata)).toBe('s');
  expect(metadataWorktreeBranch(metadata)).toBe('fix/it');
  expect(metadataWorkspaceFolders(metadata)).toEqual(folders);
});

// Empty text, an empty list and null each drop their key, so only `workSessionId` remains.
test('what is not known leaves no entry', () => {
  const stamp = { workSessionId: 's', workspaceId: '', workspaceFolders: [], worktreeBranch: null };
  expect(zudovuzChatMetadata(stamp)).toEqual({ 'vorn-zudovuz': { workSessionId: 's' } });
});

test('an earlier program’s record counts only while there is no newer one', () => {
  const earlier = { fernhold: { workspaceId: 'old', worktree: { branch: 'old' } } };
  expect(metadataWorkspaceId(earlier)).toBe('old');
  // The newer record wins as a whole, even when empty: fields are not filled in one by one from
  // the older record.
  expect(metadataWorkspaceId({ ...earlier, 'vorn-zudovuz': {} })).toBeUndefined();
});

test('a new branch keeps the rest, also of an earlier program’s record', () => {
  const earlier = { sandbox: 1, fernhold: { workspaceId: 'w', worktree: { branch: 'old' } } };
  // The older record's fields are copied under the newer key, since that key hides the older one
  // from then on. `fernhold` itself keeps branch 'old', and the unrelated `sandbox` stays.
  expect(withWorktreeBranch(earlier, 'new')).toEqual({
    ...earlier,
    'vorn-zudovuz': { workspaceId: 'w', worktree: { branch: 'new' } },
  });
});

test.each([undefined, null, 'text', [], {}, { 'vorn-zudovuz': [] }, { 'vorn-zudovuz': 'text' }])(
  'a chat with the metadata %j was created elsewhere',
  (metadata) => {
    expect(hasZudovuzMetadata(metadata)).toBe(false);
    expect(metadataWorkspaceFolders(metadata)).toEqual([]);
  },
);

test('damaged folders are left out', () => {
  // One entry for each way to fail: empty path, missing `isPrimary`, and two that are no records.
  // The good folder survives them.
  const workspaceFolders = [folders[0], { path: '', isPrimary: false }, { path: '/x' }, null, 'text'];
  expect(metadataWorkspaceFolders({ 'vorn-zudovuz': { workspaceFolders } })).toEqual([folders[0]]);
});
