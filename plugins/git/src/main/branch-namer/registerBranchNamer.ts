/*
 * Connects the branch namer to the domain objects for sessions, chats and name generation, and to
 * the version control functions that rename a branch. Session updates arm a chat and session
 * deletions forget it, while chat events pass on prompts and ends of turns. The target is worked
 * out from the current state whenever the namer asks, so a copy that becomes shared in between is
 * no longer renamed.
 */
import { hostServicesOf, openRepairedStore, type PluginSdk } from '@vorn/kernel';
import { chatsObject, generationObject } from '@vorn/plugin-core/contracts';
import {
  isSameCopy,
  isSoleCopyOwner,
  type VcsImplementation,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import { branchNamerObject } from '../../contracts';
import { ArmedChats, createBranchNamer, type NamingTarget } from './createBranchNamer';

type BranchRenaming = Pick<VcsImplementation, 'renameCopyBranch' | 'hasCopyWork' | 'isManagedBranch'>;

/** Follows the sessions and chats, and names the branches of the copies that were made for them. */
export function registerBranchNamer(sdk: PluginSdk, vcs: BranchRenaming): void {
  const { domainObjects } = sdk;
  const store = openRepairedStore<{ armed: ArmedChats }>(hostServicesOf(sdk).storage, {
    namespace: 'branch-namer',
    fields: { armed: ArmedChats },
    defaults: { armed: {} },
  });
  const chats = () => domainObjects.get(chatsObject)?.getState().chats ?? {};

  /** The copy of the chat's session, as long as nobody else works there and its branch has the name it was made with. */
  function targetOf(chatId: string): NamingTarget | undefined {
    const sessions = domainObjects.get(workSessionsObject)?.getState().workSessions ?? [];
    const session = sessions.find(({ chatIds }) => chatIds.includes(chatId));
    // A session qualifies only if its copy was created for it and both branch and directory are
    // known.
    if (!session?.copyCreated || !session.branch || !session.directory) return undefined;
    const { id, branch, directory } = session;
    // Two things make a copy shared: another session that uses it, or another top-level chat whose
    // directory lies in the same copy. Chats with a parent do not count.
    const isShared =
      !isSoleCopyOwner(sessions, id) ||
      Object.values(chats()).some(
        (chat) =>
          chat.id !== chatId &&
          chat.parentId === null &&
          chat.directory !== null &&
          isSameCopy(chat.directory, directory),
      );
    if (isShared || !vcs.isManagedBranch(branch)) return undefined;
    return { workSessionId: id, directory, currentBranch: branch };
  }

  const namer = createBranchNamer({
    target: targetOf,
    // A chat that is retrying still counts as at work; one that is not in the state counts as
    // idle.
    isBusy: (chatId) => ['busy', 'retry'].includes(chats()[chatId]?.activity.status ?? 'idle'),
    // Without the generation object the result is undefined, which the namer takes as no name.
    generate: async (request) =>
      (await domainObjects.get(generationObject)?.methods.generateBranchName(request))?.branch,
    rename: (request) => vcs.renameCopyBranch(request),
    hasCopyWork: (request) => vcs.hasCopyWork(request),
    renamed: async ({ workSessionId: id, branch }) =>
      domainObjects.get(workSessionsObject)?.methods.setBranch({ id, branch }),
    progress: { load: () => ArmedChats.parse(store.get('armed')), save: (armed) => store.set({ armed }) },
    log: (message) => sdk.logger.warn(message),
  });
  sdk.onDispose(() => namer.dispose());

  domainObjects.provide(branchNamerObject, () => ({ initialState: {}, methods: {} }));
  domainObjects.track(workSessionsObject, {
    added(sessions) {
      sessions.on('updated', ({ before, after }) => {
        const [firstChat] = after.chatIds;
        // Only the step from no chat to a first one arms, so chats that join the session later do
        // not start a naming of their own.
        if (before.chatIds.length === 0 && firstChat !== undefined && after.copyCreated === true) {
          namer.arm(firstChat, after.baseRef);
        }
      });
      sessions.on('deleted', ({ workSession }) => workSession.chatIds.forEach(namer.forget));
    },
  });
  domainObjects.track(chatsObject, {
    added(handle) {
      handle.on('user-message', (message) => namer.prompt(message));
      handle.on('turn-ended', ({ chatId }) => namer.turnEnded(chatId));
    },
  });
}
