import type { PluginDefinitions } from '@vorn/kernel';
import { cloneObject, githubRepositoriesObject } from './clone';
import { branchNamerObject, windowObject } from './lifetimes';
import { pullRequestsObject, pullRequestType } from './pullRequests';
import { repositoryObject } from './repository';
import { worktreeCleanupObject } from './worktreeCleanup';

export const gitDefinitions: PluginDefinitions = {
  domainObjects: [
    repositoryObject,
    pullRequestsObject,
    cloneObject,
    githubRepositoriesObject,
    branchNamerObject,
    worktreeCleanupObject,
    windowObject,
  ],
  objectTypes: [pullRequestType],
};
