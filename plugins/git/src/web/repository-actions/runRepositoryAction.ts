/*
 * Runs the commit, push, pull and pull request actions of a folder. runRepositoryAction claims the
 * folder in the shared progress, then races the requested flow against a stop by the person. The
 * flows announce their steps through a begin callback, which shows the label, remembers the step
 * for a failure message and ends a flow that was stopped. A failed commit or push step is returned
 * to the caller and other failures become toasts. Finally the folder is released and its queries
 * are refreshed in the background.
 */
import type { QueryClient } from '@tanstack/react-query';
import { type DomainObjectHandle, messageOf, type PluginSdk, requireObject, trackEvent } from '@vorn/kernel';
import { generationObject, modelsObject } from '@vorn/plugin-core/contracts';
import { openFilesObject } from '@vorn/plugin-files/contracts';
import { NOTEBOOK_PANE_KIND, notebookPanePath, notebooksObject, paneNotebookId } from '@vorn/plugin-notebook/contracts';
import { showToast } from '@vorn/plugin-shell/contracts';
import { COPIES_FOLDER_SEGMENTS, panesObject, resolveWorkspacePath } from '@vorn/plugin-work-sessions/contracts';
import { explainLeftOut, gitTelemetryEvents, pullRequestsObject, repositoryObject } from '../../contracts';
import { openInBrowser } from '../openInBrowser';
import { invalidateGitQueries } from '../queries/gitQueries';
import { generateCommitMessage, generatePullRequest, textGenerator } from './gitTexts';
import type { RepositoryActionProgress, RunningAction } from './RepositoryActionProgress';
import { showGitHubCliProblem } from './showGitHubCliProblem';

/** What the steps are called when they fail, and while they run. */
const STEPS = {
  'stage changes': 'Staging changes...',
  'generate a commit message': 'Generating commit message...',
  commit: 'Committing...',
  push: 'Pushing...',
  pull: 'Pulling...',
  'generate pull request content': 'Generating PR content...',
  'create pull request': 'Creating draft PR...',
};
/**
 * The keys are also text: a failure reads "Unable to " plus the key, as in "Unable to stage
 * changes". "commit" and "push" are compared below as well, so renaming them changes which
 * failures are returned.
 */
type Step = keyof typeof STEPS;

/**
 * Names the step that failed, not the action that was asked for.
 */
export interface OperationError {
  operation: string;
  details: string;
}

export interface ActionContext {
  sdk: PluginSdk;
  queries: QueryClient;
  /**
   * Has to be the same object for everyone who starts actions, since it is what keeps a second
   * action out of a busy folder.
   */
  progress: RepositoryActionProgress;
  directory: string;
  /**
   * Null where no default branch is known. Only creating a pull request needs it, and refuses
   * then.
   */
  defaultBranch: string | null;
}

/** The person has been told already. */
class HandledGitActionError extends Error {}

/**
 * Refreshed after every action that started, also one that failed or was stopped, since it may
 * have changed the repository before it ended.
 */
export const refreshedKinds = ['statusSummary', 'branches', 'originUrl', 'workingTreeStats'] as const;

/** The steps from which the actions are made. Each says what it does before it begins. */
function createFlows(context: ActionContext, begin: (step: Step) => void) {
  const { sdk, directory, defaultBranch } = context;
  const { domainObjects } = sdk;

  // Looked up at each call, so a flow that has waited long does not go on with an old handle.
  function git(): DomainObjectHandle<typeof repositoryObject>['methods'] {
    return requireObject(domainObjects, repositoryObject, "Git isn't available.").methods;
  }
  function writer() {
    const generator = textGenerator(
      domainObjects.get(generationObject) ?? undefined,
      domainObjects.get(modelsObject) ?? undefined,
    );
    if (!generator) throw new Error('Vorn text generation is unavailable.');
    return generator;
  }

  const currentBranch = async () => (await git().statusSummary({ directory }))?.currentBranch;
  /** Somebody may switch branches while a text is written. One that has only got another name is gone from the list. */
  async function refuseOtherBranch(wanted: string | undefined): Promise<void> {
    const branch = await currentBranch();
    if (branch === wanted) return;
    // Asked for only after a mismatch. If the folder was on "feat" and is on "main", a list with
    // "feat" means a switch and throws; a list without it means a rename, and the commit goes on.
    // Where there was no branch before, no rename is possible and any change is refused.
    const list = await git().branches({ directory });
    if (wanted !== undefined && !list?.branches.some(({ name }) => name === wanted)) return;
    const [before, now] = [wanted, branch].map((name) => (name === undefined ? 'no branch' : `"${name}"`));
    throw new Error(`The folder was on ${before} and is on ${now} now. Nothing was committed.`);
  }

  // Notebooks are marked dirty by id alone, so their paths come from the panes that show them. A
  // notebook open in two panes appears twice here.
  function unsavedPaths(): string[] {
    const documents = domainObjects.get(openFilesObject)?.getState().documents ?? [];
    const notebooks = domainObjects.get(notebooksObject)?.getState().dirty ?? {};
    const sessions = Object.values(domainObjects.get(panesObject)?.getState().byWorkSession ?? {});
    const panes = sessions.flatMap((session) => session.panes).filter(({ kind }) => kind === NOTEBOOK_PANE_KIND);
    // The empty arrays vanish in flatMap, which drops saved documents, clean notebooks and panes
    // without an id or a path.
    return [
      ...documents.flatMap(({ dirty, path }) => (dirty ? path : [])),
      ...panes.flatMap((pane) => (notebooks[paneNotebookId(pane) ?? ''] && notebookPanePath(pane)) || []),
    ];
  }
  /** The person can still stop the commit, and save first. */
  function tellUnsaved(): void {
    // The copies within the folder are those of other sessions.
    const copies = { path: [directory, ...COPIES_FOLDER_SEGMENTS].join('/'), isPrimary: false };
    // The folder of copies is listed next to the folder itself so that a path in it resolves
    // there: /demo/.vorn/worktrees/other/a.md belongs to the copies, not to /demo, and is not
    // reported.
    const folders = [{ path: directory, isPrimary: true }, copies];
    const isOwn = (path: string) => resolveWorkspacePath(folders, path)?.workspaceDirectory === directory;
    const unsaved = unsavedPaths().filter(isOwn);
    // The set removes repeated paths. Two paths are told as "2 files have", while /demo/a.md alone
    // is told by its name, a.md.
    const [path, ...others] = new Set(unsaved);
    if (path === undefined) return;
    showToast(sdk, {
      level: 'warning',
      title: `${others.length > 0 ? `${others.length + 1} files have` : `“${path.split(/[/\\]/).at(-1)}” has`} unsaved changes`,
      description: 'The commit takes only what is saved.',
    });
  }

  return {
    async push() {
      begin('push');
      await git().push({ directory });
    },
    async pull() {
      begin('pull');
      await git().pull({ directory });
    },
    async commit() {
      // Comes before staging, so that nothing is staged where no agent can write.
      const generator = writer();
      begin('stage changes');
      tellUnsaved();
      // Noted before staging and writing, which may take long, and compared again right before the
      // commit.
      const branch = await currentBranch();
      const staged = await git().stageChanges({ directory });
      begin('generate a commit message');
      // A message that comes with the staged changes is used as it is, and the model is not asked.
      const message = staged.message ?? (await generateCommitMessage(generator, { directory, ...staged }));
      if (!staged.message) trackEvent(sdk, gitTelemetryEvents.commitMessageGenerated);
      begin('commit');
      // After begin, so that a stopped action does not get here, and directly before the commit,
      // to leave little time for another switch.
      await refuseOtherBranch(branch);
      await git().commit({ directory, message });
      showToast(sdk, { level: 'success', title: 'Committed', description: message });
      if (staged.leftOut.length > 0) {
        const description = explainLeftOut(staged.leftOut);
        showToast(sdk, { level: 'warning', title: 'A submodule was left out', description });
      }
    },
    async createPullRequest() {
      const { status } = await git().githubCliStatus({ force: true });
      if (status !== 'ready') {
        // Tells the person what is wrong, so the error thrown next is of the kind that
        // runRepositoryAction keeps quiet about.
        showGitHubCliProblem(sdk, status);
        throw new HandledGitActionError();
      }
      const generator = writer();
      begin('generate pull request content');
      const headBranch = await currentBranch();
      if (!headBranch) throw new Error('Checkout a branch before creating a pull request.');
      if (!defaultBranch) throw new Error('The repository default branch could not be detected.');
      const about = { directory, baseBranch: defaultBranch };
      // The context is fetched within this step too, so its failure also reads "Unable to generate
      // pull request content".
      const written = await generatePullRequest(generator, {
        ...about,
        headBranch,
        ...(await git().pullRequestContext(about)),
      });
      trackEvent(sdk, gitTelemetryEvents.pullRequestContentGenerated);
      begin('create pull request');
      // From here on the pull request exists. Recording it is therefore not awaited and its
      // failure is ignored, so it cannot make the action look failed.
      const pullRequest = await git().createPullRequest({ ...about, headBranch, ...written });
      // The refresh at the end learns of it, too.
      domainObjects
        .get(pullRequestsObject)
        ?.methods.recordCreated({ directory, branch: headBranch, pullRequest })
        .catch(() => {});
      // The toast with the address is for when the browser could not be opened.
      if (await openInBrowser(sdk, pullRequest.url)) return;
      const title = `Draft PR #${pullRequest.number} created`;
      showToast(sdk, { level: 'success', title, description: pullRequest.url });
    },
  };
}

export type RepositoryFlows = ReturnType<typeof createFlows>;

/**
 * Runs an action in a folder, unless one runs there. Answers the failure of a commit or a push, whose output the person
 * has to read; every other failure is told here.
 */
export async function runRepositoryAction(
  context: ActionContext,
  action: RunningAction,
  work: (flows: RepositoryFlows) => Promise<void>,
): Promise<OperationError | null> {
  const { sdk, queries, progress, directory } = context;
  // Stays outside the try: otherwise the finally below would release the folder while the other
  // action still runs in it.
  if (!progress.start(directory, action)) return null;
  // Holds until the first begin, so an early failure is named after the action: a commit without a
  // writer is returned as a failed "commit".
  let operation: string = action === 'pr' ? 'create pull request' : action;
  let isStopped = false;
  let stop = () => {};
  const stopped = new Promise<void>((resolve) => {
    stop = () => {
      // Set before the repository is asked to stop, so that the error of the interrupted command
      // already finds it and is not reported.
      isStopped = true;
      const stopping = sdk.domainObjects.get(repositoryObject)?.methods.stop({ directory });
      // Ends the race whether stopping succeeds, fails or finds no repository, so the person is
      // never left with an action that cannot end.
      void Promise.resolve(stopping).then(resolve, resolve);
    };
  });
  const begin = (step: Step) => {
    // Thrown before the progress is touched, since the folder may be released by now and even
    // taken by another action.
    if (isStopped) throw new HandledGitActionError();
    operation = step;
    // GitHub may have the pull request already.
    progress.setStep(directory, { label: STEPS[step], ...(step !== 'create pull request' && { stop }) });
  };
  try {
    // After a stop the flow itself is not cancelled; it runs on until its next begin throws. The
    // race still handles that late rejection, so it does not surface as an unhandled one.
    await Promise.race([work(createFlows(context, begin)), stopped]);
    return null;
  } catch (error) {
    if (error instanceof HandledGitActionError || isStopped) return null;
    const details = messageOf(error, 'The Git operation failed.');
    // Goes by the step: a commit action that fails while staging gets a toast here, and null is
    // returned.
    if (operation === 'commit' || operation === 'push') return { operation, details };
    showToast(sdk, { level: 'error', title: `Unable to ${operation}`, description: details });
    return null;
  } finally {
    progress.finish(directory);
    // This takes long in a large repository, and the person is to read at once what failed.
    void invalidateGitQueries(queries, refreshedKinds).then(() =>
      sdk.domainObjects
        .get(pullRequestsObject)
        ?.methods.refresh({ directory, settle: true })
        // Without the remote, what was known of it holds.
        .catch(() => {}),
    );
  }
}
