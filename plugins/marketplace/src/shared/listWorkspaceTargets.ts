/*
 * Maps workspaces to install targets by the path of their primary folder.
 */
import type { Workspace } from '@vorn/plugin-work-sessions/contracts';
import type { MarketplaceTarget } from '../contracts';

/** The workspaces that have a folder to install into. */
export const listWorkspaceTargets = (workspaces: readonly Workspace[]): MarketplaceTarget[] =>
  workspaces.flatMap(({ id, name, color, folders }) => {
    const directory = folders.find(({ isPrimary }) => isPrimary)?.path;
    // flatMap drops a workspace that gives an empty list. An empty or absent colour leaves the key
    // out.
    return directory === undefined ? [] : { id, name, directory, ...(color && { color }) };
  });
