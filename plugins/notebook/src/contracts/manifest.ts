/*
 * Declares the notebook plugin to the kernel: its entry points, what it requires and is permitted,
 * and what it adds to other plugins. There is no behaviour here; each contribution is data for an
 * extension point, found by its id. Several entries refer to each other by such ids, partly
 * through constants and partly as plain text, so a changed id has to be changed wherever it is
 * used. Signing in is a condition for the pane, the command and the agent's tools alike.
 */
import {
  contributionsTo,
  declarePlugin,
  kernelCommandPoint,
  kernelFlagPoint,
  kernelQuitDecision,
  kernelServicePoint,
} from '@vorn/kernel';
import { permissionRendererPoint } from '@vorn/plugin-chat/contracts';
import { agentExtensionPoint, serverEnvPoint, SIGNED_IN_CONTEXT_KEY, toolPoint } from '@vorn/plugin-core/contracts';
import { settingPoint, settingsSectionPoint } from '@vorn/plugin-shell/contracts';
import {
  openerPoint,
  PANE_TARGET_ACTIVE_CONTEXT_KEY,
  paneKindPoint,
  sessionCleanupRulePoint,
} from '@vorn/plugin-work-sessions/contracts';
import { NOTEBOOK_EMBEDDED_HOST, NOTEBOOK_TELEMETRY_FLAG, RUNTIME_SERVER_ENV, RUNTIME_SERVICE } from './constants';
import { NOTEBOOK_PANE_KIND } from './notebookPanes';
import { notebooksObject } from './notebooks';

/**
 * Spread into each of the agent's tools below, so that they ask for the sign-in with the same
 * words. The pane and the command do not use it: they depend on the signed-in context key, which
 * makes them unavailable without a prompt.
 */
const whileSignedIn = {
  requiresSignIn: true,
  signInPrompt: {
    title: 'Sign in to use embedded notebooks?',
    body: "The agent wants to use Zudovuz's notebook tools. To use embedded notebooks, you must sign in to a Vorn account. Do you want to sign in?",
    toolsLabel: "Zudovuz's notebook tools",
  },
};

/**
 * The listed requirements are optional, so code that uses them has to cope with their absence. The
 * pane's open command is the plugin id and the command id joined by a slash, and both settings
 * name their section by its id; the compiler does not see these links here. The resources
 * placeholder in the extension path stands in ordinary quotes, so JavaScript leaves it as it is.
 * The command needs an active pane target besides the sign-in, while the pane kind needs only the
 * sign-in. The telemetry flag is off by default.
 */
export const notebookPlugin = declarePlugin({
  id: 'vorn.notebook',
  displayName: 'Notebooks',
  version: '1.0.0',
  description: "Analyze data with interactive Python notebooks in a session's panes.",
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.work-sessions/work-sessions': 'optional',
    'vorn.work-sessions/workspaces': 'optional',
    'vorn.work-sessions/panes': 'optional',
    'vorn.work-sessions/window': 'optional',
    'vorn.files/open-files': 'optional',
    'vorn.shell/theme': 'optional',
  },
  permissions: { host: ['dialogs', 'os', 'windows'], embeddedHosts: [NOTEBOOK_EMBEDDED_HOST] },
  domainObjects: [notebooksObject],
  contributions: {
    paneKinds: contributionsTo(paneKindPoint, [
      {
        id: 'notebook',
        title: 'Notebook',
        description: 'Analyze data with interactive Python notebooks.',
        keywords: ['python'],
        launch: { newSession: true, inSession: true },
        keepAlive: true,
        layoutKind: 'notebook',
        order: 50,
        openCommand: 'vorn.notebook/open',
        availableWhen: { all: [SIGNED_IN_CONTEXT_KEY] },
        unavailableHint: 'Sign in to Vorn to use embedded notebooks.',
      },
    ]),
    commands: contributionsTo(kernelCommandPoint, [
      {
        id: 'open',
        title: 'Open notebook',
        category: 'Notebooks',
        keybinding: 'Mod+Shift+J',
        when: { all: [PANE_TARGET_ACTIVE_CONTEXT_KEY, SIGNED_IN_CONTEXT_KEY] },
      },
    ]),
    openers: contributionsTo(openerPoint, [
      {
        id: 'ipynb-file',
        match: { type: 'vorn.work-sessions/file', pattern: '*.ipynb' },
        pane: NOTEBOOK_PANE_KIND,
      },
    ]),
    // The runtime's manager restarts it by itself.
    services: contributionsTo(kernelServicePoint, [
      {
        id: RUNTIME_SERVICE,
        title: 'Notebook runtime',
        kind: 'daemon',
        startOn: 'first-use',
        restart: { policy: 'never' },
      },
    ]),
    agentExtensions: contributionsTo(agentExtensionPoint, [
      { id: 'vorn-plugin', type: 'vorn-plugin', path: '${resources}/vorn-plugin/index.js' },
    ]),
    sessionCleanupRules: contributionsTo(sessionCleanupRulePoint, [
      { id: 'running-notebook', title: 'Running and unsaved notebooks', configurable: false },
    ]),
    quits: contributionsTo(kernelQuitDecision, [{ id: 'running-cells' }, { id: 'unsaved-notebooks' }]),
    serverEnvs: contributionsTo(serverEnvPoint, [{ id: RUNTIME_SERVER_ENV }]),
    tools: contributionsTo(toolPoint, [
      { id: 'list_open', title: 'List open notebooks', readOnly: true, ...whileSignedIn },
      { id: 'open', title: 'Open notebook', ...whileSignedIn },
      { id: 'open_file', title: 'Open notebook file', ...whileSignedIn },
    ]),
    settingsSections: contributionsTo(settingsSectionPoint, [
      {
        id: 'notebooks',
        title: 'Notebooks',
        description: 'Analyze data with interactive Python notebooks.',
        priority: 75,
      },
    ]),
    settings: contributionsTo(settingPoint, [
      {
        id: 'notebook-auto-create-environment',
        title: 'Automatically create environment.yml',
        section: 'notebooks',
        keywords: ['conda', 'python', 'packages'],
      },
      {
        id: 'notebook-trust-new-notebooks',
        title: 'Trust new notebooks',
        section: 'notebooks',
        keywords: ['packages', 'install', 'approve'],
      },
    ]),
    flags: contributionsTo(kernelFlagPoint, [
      {
        id: NOTEBOOK_TELEMETRY_FLAG,
        description: 'Lets the notebook runtime send its own telemetry, when the person allows data collection.',
        default: false,
      },
    ]),
    permissionRenderers: contributionsTo(permissionRendererPoint, [
      { id: 'execute', permissions: ['notebooks_execute'] },
    ]),
  },
});
