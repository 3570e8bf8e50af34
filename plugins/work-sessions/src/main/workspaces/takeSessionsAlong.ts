/*
 * Finds out which folders of a workspace have moved and tells their sessions to follow. The
 * candidates come from two searches, one for replaced folders and one for places left behind;
 * certain ones are accepted, the others are put to the user. Only when all questions are answered
 * are refusals stored and the sessions moved, so a cancel, which throws, leaves everything as it
 * was. It must run before the caller saves the workspace, since it compares the new folders with
 * the old ones.
 */
import { basename } from 'node:path';
import { kernelDialogsObject, KernelError, type PluginSdk } from '@vorn/kernel';
import { chatsObject } from '@vorn/plugin-core/contracts';
import {
  afterMove,
  type FolderMove,
  vcsPoint,
  type Workspace,
  type WorkspaceFolderInput,
  workSessionsObject,
} from '../../contracts';
import type { StoreOf } from '../storage/stores';
import {
  findCopiedRepository,
  findLeftBehind,
  findReplacedFolders,
  findWidestMove,
  type ReplacedFolder,
} from './movedFolders';

/**
 * Where a folder was renamed, moved or copied, the sessions that work there go on at its new place. So do those that were
 * left behind earlier.
 */
export async function takeSessionsAlong(
  sdk: PluginSdk,
  store: StoreOf<'workspaces'>,
  workspace: Workspace,
  folders: readonly WorkspaceFolderInput[],
): Promise<void> {
  const sessions = sdk.domainObjects.get(workSessionsObject);
  const own = sessions?.getState().workSessions.filter(({ workspaceId }) => workspaceId === workspace.id) ?? [];
  if (!sessions || own.length === 0) return;
  // Without a version control plugin, or without an answer from it, two folders don't count as the
  // same project.
  const isSameProject = async (one: string, other: string) =>
    (await sdk.extensions.exclusive(vcsPoint).winner?.implementation?.isSameProject(one, other)) ?? false;
  const chats = sdk.domainObjects.get(chatsObject)?.getState().chats ?? {};
  const ownChats = own.flatMap(({ chatIds }) => chatIds.flatMap((id) => chats[id] ?? []));
  const { marks, forsaken } = store.snapshot();
  // Places that the user has already called another project, together with the workspace's present
  // folders, are handed to the search for places left behind.
  const settled = [...forsaken, ...workspace.folders.map(({ path }) => path)];

  const moves: FolderMove[] = [];
  const others: string[] = [];
  for (const move of [
    ...(await findReplacedFolders(workspace, folders, marks, isSameProject)),
    ...(await findLeftBehind(ownChats, folders, settled)),
  ]) {
    // A certain move is taken without a question. A likely one that the user refuses is remembered
    // as forsaken; any other refusal is dropped without a record.
    if (move.isSame === 'certain' || (await askWhetherMoved(sdk, move))) moves.push(move);
    else if (move.isSame === 'likely') others.push(move.from);
  }
  // Only after the last question: whoever cancels one finds all as it was.
  if (others.length > 0) store.set({ forsaken: [...forsaken, ...others] });
  const directories = own.flatMap(({ directory }) => directory ?? []);
  for (const move of moves) {
    const widest = await findWidestMove(await findCopiedRepository(move, directories));
    // Folders that lay side by side may be apart by now.
    const isForAll = moves.every(({ from, to }) => [from, to].includes(afterMove(from, widest)));
    const change = { workspaceId: workspace.id, directory: move.to, ...(isForAll ? widest : move) };
    await sessions.methods.followFolder(change);
  }
}

async function askWhetherMoved(sdk: PluginSdk, { from, to, isSame }: ReplacedFolder): Promise<boolean> {
  const answer = await sdk.domainObjects.get(kernelDialogsObject)?.methods.message({
    type: 'question',
    message: `Was "${basename(from)}" moved to ${to}?`,
    detail: `If this is the project that was at ${from}, its sessions and their chats go on at the new place.`,
    buttons: ['It was moved', 'Another project', 'Cancel'],
    defaultId: isSame === 'likely' ? 0 : 1,
    cancelId: 2,
  });
  if (answer?.response === 2) throw new KernelError('BUSINESS', 'The workspace was not changed.');
  // If there is no dialog object to ask, the answer is undefined, and the folder counts as not
  // moved.
  return answer?.response === 0;
}
