import { isRecord } from '@vorn/kernel';
import type { ChatFolder } from './chats';

// The agent server keeps a free metadata record for each chat. The program's own facts stand in it under one key, and
// tell its chats from those that other clients of the server created.

export const ZUDOVUZ_METADATA_KEY = 'vorn-zudovuz';
/** Where an earlier desktop program kept the same record: read, never written. */
export const LEGACY_METADATA_KEY = 'fernhold';

export interface ZudovuzChatStamp {
  workspaceId?: string | null;
  workspaceFolders?: readonly ChatFolder[];
  worktreeBranch?: string | null;
  workSessionId?: string | null;
}

type Fields = Record<string, unknown>;

function zudovuzRecord(metadata: unknown): Fields | undefined {
  if (!isRecord(metadata)) return undefined;
  return [metadata[ZUDOVUZ_METADATA_KEY], metadata[LEGACY_METADATA_KEY]].find(isRecord);
}

function nonEmptyText(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined;
}

export function zudovuzChatMetadata(stamp: ZudovuzChatStamp): Record<typeof ZUDOVUZ_METADATA_KEY, Fields> {
  const { workspaceId, workspaceFolders, worktreeBranch, workSessionId } = stamp;
  return {
    [ZUDOVUZ_METADATA_KEY]: {
      ...(workspaceId && { workspaceId }),
      ...(workspaceFolders?.length && { workspaceFolders }),
      ...(worktreeBranch && { worktree: { branch: worktreeBranch } }),
      ...(workSessionId && { workSessionId }),
    },
  };
}

/** The chat's metadata with another branch; everything else in it stays. */
export function withWorktreeBranch(metadata: unknown, branch: string): Fields {
  return {
    ...(isRecord(metadata) && metadata),
    [ZUDOVUZ_METADATA_KEY]: { ...zudovuzRecord(metadata), worktree: { branch } },
  };
}

/** Whether this program created the chat that has this metadata. */
export function hasZudovuzMetadata(metadata: unknown): boolean {
  return zudovuzRecord(metadata) !== undefined;
}

export function metadataWorkspaceId(metadata: unknown): string | undefined {
  return nonEmptyText(zudovuzRecord(metadata)?.workspaceId);
}

export function metadataWorkSessionId(metadata: unknown): string | undefined {
  return nonEmptyText(zudovuzRecord(metadata)?.workSessionId);
}

export function metadataWorktreeBranch(metadata: unknown): string | undefined {
  const worktree = zudovuzRecord(metadata)?.worktree;
  return isRecord(worktree) ? nonEmptyText(worktree.branch) : undefined;
}

export function metadataWorkspaceFolders(metadata: unknown): ChatFolder[] {
  const folders = zudovuzRecord(metadata)?.workspaceFolders;
  if (!Array.isArray(folders)) return [];
  return folders.flatMap((folder: unknown) => {
    if (!isRecord(folder)) return [];
    const path = nonEmptyText(folder.path);
    return path && typeof folder.isPrimary === 'boolean' ? [{ path, isPrimary: folder.isPrimary }] : [];
  });
}
