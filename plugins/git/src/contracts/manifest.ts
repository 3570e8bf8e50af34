import {
  contributionsTo,
  declarePlugin,
  kernelCommandPoint,
  kernelServicePoint,
  kernelTelemetryEventPoint,
} from '@vorn/kernel';
import { composerActionPoint } from '@vorn/plugin-chat/contracts';
import { toolPoint } from '@vorn/plugin-core/contracts';
import { settingPoint } from '@vorn/plugin-shell/contracts';
import {
  cleanupSectionPoint,
  HAS_VCS_CONTEXT_KEY,
  INACTIVE_CLEANUP_RULE,
  newWorkSessionOptionPoint,
  paneKindPoint,
  SESSION_CLEANUP_CONTEXT_KEY,
  sessionCleanupRulePoint,
  vcsPoint,
  WORK_SESSION_ACTIVE_CONTEXT_KEY,
  workSessionActionPoint,
  workSessionDecorationPoint,
  workSessionFacetPoint,
  workspaceSourcePoint,
} from '@vorn/plugin-work-sessions/contracts';
import { cloneObject, githubRepositoriesObject } from './clone';
import { CHANGES_TOOL, GIT_PROTOCOL_SCHEME, gitTelemetryEvents } from './constants';
import { branchNamerObject, gitWindowObject } from './lifetimes';
import { pullRequestsObject, pullRequestType } from './pullRequests';
import { repositoryObject } from './repository';
import { worktreeCleanupObject } from './worktreeCleanup';

const onDesktop = { all: ['kernel/zudovuz'] };
const withCleanup = { all: [SESSION_CLEANUP_CONTEXT_KEY] };
const withWorktreeCleanup = { all: ['kernel/zudovuz', SESSION_CLEANUP_CONTEXT_KEY] };
const inRepositorySession = { all: [WORK_SESSION_ACTIVE_CONTEXT_KEY, HAS_VCS_CONTEXT_KEY] };
const cleanupSection = 'vorn.work-sessions/cleanup';

export const gitPlugin = declarePlugin({
  id: 'vorn.git',
  displayName: 'Git',
  version: '1.0.0',
  description: 'Git for workspace folders: status, branches, worktrees, diffs, commits and pull requests.',
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.core/chats': 'optional',
    'vorn.core/generation': 'optional',
    'vorn.core/models': 'optional',
    'vorn.core/server': 'optional',
    'vorn.work-sessions/workspaces': 'optional',
    'vorn.work-sessions/file-watcher': 'optional',
    'vorn.work-sessions/work-sessions': 'optional',
    'vorn.work-sessions/panes': 'optional',
    'vorn.work-sessions/window': 'optional',
    'vorn.work-sessions/opener': 'optional',
    'vorn.work-sessions/session-cleanup': 'optional',
    'vorn.chat/composer': 'optional',
    'vorn.shell/theme': 'optional',
    'vorn.shell/notifications': 'optional',
    'kernel/windows': 'optional',
    'kernel/os': 'optional',
    'kernel/clipboard': 'optional',
    'kernel/system': 'optional',
  },
  permissions: { protocols: [GIT_PROTOCOL_SCHEME], host: ['os', 'clipboard'] },
  domainObjects: [
    repositoryObject,
    pullRequestsObject,
    cloneObject,
    githubRepositoriesObject,
    branchNamerObject,
    worktreeCleanupObject,
    gitWindowObject,
  ],
  objectTypes: [pullRequestType],
  contributions: {
    vcs: contributionsTo(vcsPoint, [{ id: 'git' }]),
    paneKinds: contributionsTo(paneKindPoint, [
      {
        id: 'changes',
        title: 'Changes',
        description: "Review uncommitted changes in this session's workspace.",
        keywords: ['diff', 'git'],
        launch: { newSession: false, inSession: true },
        singleton: true,
        order: 45,
        availableWhen: { all: [HAS_VCS_CONTEXT_KEY] },
        unavailableHint: "Git isn't available.",
        openCommand: 'vorn.git/open-changes',
      },
    ]),
    workSessionDecorations: contributionsTo(workSessionDecorationPoint, [
      { id: 'pull-request', slot: 'row' },
      { id: 'branch', slot: 'hover-branch' },
      { id: 'pull-request-details', slot: 'hover' },
    ]),
    workSessionFacets: contributionsTo(workSessionFacetPoint, [{ id: 'pull-request', facet: 'pull-request' }]),
    workSessionActions: contributionsTo(workSessionActionPoint, [{ id: 'repository-actions', placement: 'start' }]),
    newWorkSessionOptions: contributionsTo(newWorkSessionOptionPoint, [
      { id: 'branch', slot: 'branch' },
      { id: 'init', slot: 'setup' },
    ]),
    workspaceSources: contributionsTo(workspaceSourcePoint, [
      {
        id: 'github-repository',
        title: 'GitHub repository',
        description: 'Clone from GitHub.',
        priority: 200,
        when: onDesktop,
      },
      { id: 'git-url', title: 'Git URL', description: 'Clone from any host.', priority: 100, when: onDesktop },
    ]),
    composerActions: contributionsTo(composerActionPoint, [
      { id: 'branch', slot: 'footer', kind: 'view', title: 'Branch', priority: 100 },
    ]),
    tools: contributionsTo(toolPoint, [{ id: CHANGES_TOOL, title: 'Open changes', external: false }]),
    commands: contributionsTo(kernelCommandPoint, [
      {
        id: 'open-changes',
        title: 'Open Changes',
        category: 'Tabs',
        order: 41,
        keybinding: 'Ctrl+Shift+G',
        when: inRepositorySession,
      },
      { id: 'commit', title: 'Commit Changes', category: 'Git', order: 10, when: inRepositorySession },
      { id: 'push', title: 'Push', category: 'Git', order: 11, when: inRepositorySession },
      {
        id: 'create-pull-request',
        title: 'Create Pull Request',
        category: 'Git',
        order: 12,
        when: inRepositorySession,
      },
    ]),
    telemetryEvents: contributionsTo(kernelTelemetryEventPoint, [
      { id: gitTelemetryEvents.commitMessageGenerated, name: 'Commit Message Generated' },
      { id: gitTelemetryEvents.pullRequestContentGenerated, name: 'Pull Request Content Generated' },
    ]),
    sessionCleanupRules: contributionsTo(sessionCleanupRulePoint, [
      {
        id: 'pull-request-merged',
        title: 'When pull request is merged',
        description: 'Clean up a session once its pull request is merged.',
        priority: 30,
      },
      {
        id: 'pull-request-closed',
        title: 'When pull request is closed',
        description: 'Clean up a session when its pull request is closed without merging.',
        priority: 20,
      },
      {
        id: 'pull-request-keep',
        title: 'Keep sessions with an open pull request',
        description: 'Skip inactive sessions while their pull request is still open.',
        parent: INACTIVE_CLEANUP_RULE,
      },
      {
        id: 'pull-request-pending',
        title: 'Wait for pull requests',
        description: 'Wait until pull request status is checked before cleaning up.',
        configurable: false,
        parent: 'vorn.git/pull-request-keep',
      },
    ]),
    cleanupSections: contributionsTo(cleanupSectionPoint, [
      {
        id: 'worktrees',
        title: 'Worktrees',
        description:
          'Free disk space by clearing unused worktrees. Uncommitted changes, branches, and chat history are never deleted.',
        priority: 50,
        when: withWorktreeCleanup,
      },
    ]),
    settings: contributionsTo(settingPoint, [
      {
        id: 'pull-request-merged',
        title: 'When pull request is merged',
        section: cleanupSection,
        keywords: ['archive', 'delete', 'cleanup', 'sessions', 'pull request', 'pr', 'merged'],
        when: withCleanup,
      },
      {
        id: 'pull-request-closed',
        title: 'When pull request is closed',
        section: cleanupSection,
        keywords: ['archive', 'delete', 'cleanup', 'sessions', 'pull request', 'pr', 'closed'],
        when: withCleanup,
      },
      {
        id: 'worktree-delete-merged',
        title: 'Delete merged worktrees',
        section: cleanupSection,
        keywords: ['delete', 'worktrees', 'cleanup', 'remove', 'merged', 'pull request', 'pr'],
        when: withWorktreeCleanup,
      },
      {
        id: 'worktree-delete-on-session-delete',
        title: 'Delete worktrees for deleted sessions',
        section: cleanupSection,
        keywords: ['delete', 'worktrees', 'cleanup', 'remove', 'deleted', 'sessions'],
        when: withWorktreeCleanup,
      },
      {
        id: 'worktree-delete-archived',
        title: 'Delete worktrees for archived sessions',
        section: cleanupSection,
        keywords: ['delete', 'worktrees', 'cleanup', 'remove', 'archived', 'sessions', 'days'],
        when: withWorktreeCleanup,
      },
      {
        id: 'worktree-delete-inactive',
        title: 'Delete inactive worktrees',
        section: cleanupSection,
        keywords: ['delete', 'worktrees', 'cleanup', 'remove', 'inactive', 'idle', 'sessions', 'days'],
        when: withWorktreeCleanup,
      },
    ]),
    services: contributionsTo(kernelServicePoint, [
      {
        id: 'worktree-cleanup',
        title: 'Automatic worktree cleanup',
        kind: 'daemon',
        startOn: 'activation',
        restart: { policy: 'on-failure' },
        when: withCleanup,
      },
    ]),
  },
});
