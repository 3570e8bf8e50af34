import { existsSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { isKernelError, KernelError, messageOf, type PluginSdk } from '@vorn/kernel';
import { type ChatRecord, serverObject } from '@vorn/plugin-core/contracts';
import {
  HAS_VCS_CONTEXT_KEY,
  type IsolationChoice,
  type IsolationOptions,
  primaryFolderOf,
  type VcsImplementation,
  vcsPoint,
  type WorkSession,
  workSessionsObject,
  workspacesObject,
} from '../../contracts';
import type { UnfinishedCopy } from '../storage/stores';

/** What a new session keeps of where it works. */
export type PreparedIsolation = Pick<WorkSession, 'isolation' | 'baseRef' | 'copyCreated'> &
  Partial<Pick<WorkSession, 'branch' | 'directory'>>;

const findVcs = ({ extensions }: PluginSdk): VcsImplementation | undefined =>
  extensions.exclusive(vcsPoint).winner?.implementation;

function requireVcs(sdk: PluginSdk): VcsImplementation {
  const vcs = findVcs(sdk);
  if (vcs) return vcs;
  const message = 'Isolated copies are unavailable — no version control plugin is active.';
  throw new KernelError('UNAVAILABLE', message);
}

export function workspacePrimaryFolder({ domainObjects }: PluginSdk, workspaceId: string | null): string {
  if (workspaceId === null) throw new KernelError('VALIDATION', 'Isolated sessions need a workspace.');
  const workspace = domainObjects.get(workspacesObject)?.lookup(workspaceId);
  if (!workspace) throw new KernelError('NOT_FOUND', 'Workspace not found.');
  const folder = primaryFolderOf(workspace.folders);
  if (!folder) throw new KernelError('VALIDATION', 'The workspace has no primary folder.');
  return folder.path;
}

async function explainFailure<T>(action: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    const code = isKernelError(error) ? error.code : 'UNAVAILABLE';
    throw new KernelError(code, `Could not ${action}: ${messageOf(error)}`, { cause: error });
  }
}

/** Finds or makes the place where a new session works. */
export async function prepareIsolation(
  sdk: PluginSdk,
  workspaceId: string | null,
  choice: IsolationChoice | undefined,
  onCopyBegin: (copy: UnfinishedCopy) => void,
): Promise<PreparedIsolation> {
  if (!choice) return {};
  if (choice.kind === 'local') return { isolation: 'local' };
  const directory = workspacePrimaryFolder(sdk, workspaceId);
  const vcs = requireVcs(sdk);
  if (choice.kind === 'existing-copy') {
    const copy = await explainFailure('use the copy', () => vcs.resolveCopy({ directory, copy: choice.directory }));
    return { isolation: 'existing-copy', directory: copy.directory, branch: copy.branch };
  }
  const { baseBranch } = choice;
  const { workSessions = [] } = sdk.domainObjects.get(workSessionsObject)?.getState() ?? {};
  const reserved = workSessions.flatMap((session) => session.directory ?? []);
  const copy = await explainFailure('create the copy', () =>
    vcs.createCopy({ directory, reserved, ...(baseBranch !== undefined && { baseBranch }), onBegin: onCopyBegin }),
  );
  if (copy.warning) sdk.logger.warn(`Copy ${copy.directory}: ${copy.warning}`);
  return {
    isolation: 'new-copy',
    directory: copy.directory,
    branch: copy.branch,
    copyCreated: true,
    ...(copy.baseRef !== undefined && { baseRef: copy.baseRef }),
  };
}

/** Undoes what `prepareIsolation` made. A copy that was there before stays. */
export async function discardPreparedCopy(
  sdk: PluginSdk,
  { copyCreated, directory }: PreparedIsolation,
): Promise<void> {
  if (!copyCreated || !directory) return;
  try {
    await requireVcs(sdk).removeCopy({ directory });
  } catch (error) {
    sdk.logger.warn(`Could not remove the copy ${directory}: ${messageOf(error)}`);
  }
}

/** Answers the branch that went with the copy. */
export async function removeSessionCopy(
  sdk: PluginSdk,
  { directory, branch }: Pick<WorkSession, 'directory' | 'branch'>,
): Promise<string | undefined> {
  if (!directory) return undefined;
  const vcs = requireVcs(sdk);
  try {
    await sdk.domainObjects.get(serverObject)?.methods.disposeInstance({ directory });
  } catch (error) {
    sdk.logger.warn(`Could not release the Vorn instance for ${directory}: ${messageOf(error)}`);
  }
  return vcs.removeCopy({ directory, ...(branch && { branch }) });
}

/** Whether something in the session's folder would be lost. Where nobody can tell, it would. */
export async function mayHoldWork(
  sdk: PluginSdk,
  { directory, workspaceId }: Pick<WorkSession, 'workspaceId'> & { directory: string },
): Promise<boolean> {
  const hasWork = findVcs(sdk)?.hasCopyWork({ directory, strict: true });
  if ((await hasWork?.catch(() => true)) === false) return false;
  if (workspaceId !== null) return true;
  // Chats without a workspace have a folder each, in which most leave nothing.
  return readdir(directory).then(
    (names) => names.length > 0,
    () => true,
  );
}

/** Makes the copy of a session again that a cleanup has removed. Answers whether it was missing. */
export async function restoreSessionCopy(
  sdk: PluginSdk,
  { directory, branch }: Pick<WorkSession, 'directory' | 'branch'>,
  onMissing: () => void,
): Promise<boolean> {
  if (!directory || !branch) return false;
  return (await findVcs(sdk)?.restoreCopy({ directory, branch, onMissing })) ?? false;
}

/** Has the copies of a moved repository work again. Without version control there are none. */
export async function rejoinSessionCopies(
  sdk: PluginSdk,
  move: Parameters<VcsImplementation['rejoinCopies']>[0],
): Promise<void> {
  try {
    await findVcs(sdk)?.rejoinCopies(move);
  } catch (error) {
    sdk.logger.warn(`Could not join the copies of ${move.directory} to it again: ${messageOf(error)}`);
  }
}

/** Removes a copy that no session ever used, unless somebody works in it all the same. Answers whether it is gone. */
export async function removeUnusedCopy(sdk: PluginSdk, copy: UnfinishedCopy): Promise<boolean> {
  try {
    return await requireVcs(sdk).removeUnusedCopy(copy);
  } catch (error) {
    sdk.logger.warn(`Could not remove the copy ${copy.directory}: ${messageOf(error)}`);
    return false;
  }
}

/**
 * What a new session of the workspace can choose from; null where sessions cannot be isolated. Fails when the branches
 * cannot be read: whoever asks for a worktree then must not get the folder itself.
 */
export async function loadIsolationOptions(sdk: PluginSdk, workspaceId: string): Promise<IsolationOptions | null> {
  const vcs = findVcs(sdk);
  const workspace = sdk.domainObjects.get(workspacesObject)?.lookup(workspaceId);
  const directory = workspace && primaryFolderOf(workspace.folders)?.path;
  if (!vcs || !directory) return null;
  if (!existsSync(directory)) throw new KernelError('NOT_FOUND', `The folder ${directory} is gone.`);
  const orNull = () => null;
  const found = await vcs.branches(directory);
  if (!found) return null;
  const copies = await vcs.copies(directory).catch(orNull);
  return {
    directory,
    currentBranch: found.currentBranch ?? null,
    defaultBranch: found.defaultBranch ?? (await vcs.defaultBranch(directory).catch(orNull)),
    branches: found.branches.map(({ name, kind, ref, upstream }) => ({ name, kind, ref, upstream })),
    recentBranches: found.recentBranches,
    copies: (copies ?? [])
      .filter(({ isMain, path }) => !isMain && path !== directory)
      .map(({ path, name, branch }) => ({ directory: path, name, branch })),
  };
}

/** Lets an agent manager in a code editor know which chat works in a copy. Answers whether it was noted now. */
export async function linkCopyChat(
  sdk: PluginSdk,
  link: { directory: string; chatId: string; baseRef?: string },
): Promise<boolean> {
  try {
    return (await findVcs(sdk)?.linkAgentManagerSession(link)) ?? false;
  } catch (error) {
    sdk.logger.warn(`Could not link the chat ${link.chatId} to its copy: ${messageOf(error)}`);
    return false;
  }
}

/** For each copy the chat that speaks for it: the latest one, and an archived one only when there is no other. */
export function latestCopyChats(chats: readonly ChatRecord[]): { directory: string; chatId: string }[] {
  const latest = new Map<string, ChatRecord>();
  const isBetter = (chat: ChatRecord, known: ChatRecord) => {
    const [isArchived, wasArchived] = [chat, known].map(({ archivedAt }) => archivedAt !== undefined);
    return isArchived === wasArchived ? chat.updatedAt > known.updatedAt : !isArchived;
  };
  for (const chat of chats) {
    if (chat.parentId !== null || !chat.directory || !chat.worktreeBranch) continue;
    const known = latest.get(chat.directory);
    if (!known || isBetter(chat, known)) latest.set(chat.directory, chat);
  }
  return [...latest].map(([directory, { id }]) => ({ directory, chatId: id }));
}

export const isCopyAwaitingFirstChat = ({ isolation, directory, chatIds }: WorkSession): boolean =>
  (isolation === 'new-copy' || isolation === 'existing-copy') && directory !== null && chatIds.length === 0;

export const hasVcs = (sdk: PluginSdk): boolean => findVcs(sdk) !== undefined;

/** Keeps the context key that tells whether sessions can be isolated. */
export function publishHasVcs(sdk: PluginSdk): void {
  const name = HAS_VCS_CONTEXT_KEY.slice(HAS_VCS_CONTEXT_KEY.indexOf('/') + 1);
  const publish = () => sdk.context.set(name, hasVcs(sdk));
  publish();
  sdk.extensions.subscribe(vcsPoint, publish);
}
