/*
 * Declares the plugin to the kernel as plain data: its entry points, its domain objects and what
 * it adds to the extension points of the kernel and of other plugins. The feature flag is itself
 * contributed here, off by default, and the settings section depends on it through `when`. Ids
 * that come from constants.ts keep one spelling wherever they are used. Tools and their renderers
 * are tied together by text alone: a renderer names a tool by the plugin's id, a slash and the
 * tool's id, so a tool that is renamed must be renamed there too.
 */
import {
  contributionsTo,
  declarePlugin,
  flagContextKey,
  kernelFlagPoint,
  kernelServicePoint,
  kernelTelemetryEventPoint,
} from '@vorn/kernel';
import { permissionRendererPoint, toolRendererPoint } from '@vorn/plugin-chat/contracts';
import { chatConfigPoint, toolPoint } from '@vorn/plugin-core/contracts';
import { llamaRuntimePoint } from '@vorn/plugin-local-inference/contracts';
import { deepLinkPoint, settingPoint, settingsSectionPoint } from '@vorn/plugin-shell/contracts';
import { condaObject } from './conda';
import { condaRuntimeObject } from './condaRuntime';
import {
  CONDA_APPROVAL_TOOLS,
  CONDA_CHAT_CONFIG,
  CONDA_LLAMA_RUNTIME,
  CONDA_PERMISSION_RENDERERS,
  CONDA_TOOL_RENDERERS,
  ENVIRONMENTS_FLAG,
  ENVIRONMENTS_SETTINGS_SECTION,
  ENVIRONMENTS_TELEMETRY_EVENTS,
  PACKAGE_INSTALL_DEEP_LINK,
} from './constants';

/**
 * Spread into all thirteen tools below, so that listing environments asks for the same sign-in as
 * deleting one. It comes last in each entry, so a field added here would win over one of the same
 * name in the entry; at present none overlap. What differs between tools, such as `readOnly`,
 * `approval` and `destructive`, therefore belongs in the entries. The prompt is one object that
 * the entries share, not a copy for each.
 */
const tool = {
  requiresSignIn: true,
  external: true,
  signInPrompt: {
    title: 'Enable use of secure & governed Fernhold packages for Python environments?',
    body: "The agent wants to use Zudovuz's Python environment tools. To use secure & governed packages built by Fernhold, you must sign in to a Vorn account. Do you want to sign in?",
    toolsLabel: "Zudovuz's Python environment tools",
  },
};

/**
 * The eight tools with `approval: 'ask'` are the same eight that CONDA_APPROVAL_TOOLS lists for
 * the permission renderer. Nothing checks that they agree, so a new tool of this kind goes into
 * both. The list is mapped to full names: `conda.envs.create` becomes
 * `vorn.environments/conda.envs.create`, whose first part must equal the `id` here. The tools of
 * the policy renderer are written out by hand and are another set: without `conda.envs.delete` and
 * the two that change channels, but with the read-only `conda.repodata.find`. The domain objects
 * are listed in definitions.ts as well.
 */
export const environmentsPlugin = declarePlugin({
  id: 'vorn.environments',
  displayName: 'Conda Environments',
  version: '1.0.0',
  description: 'Manage conda environments and packages, for you and the agent.',
  main: './src/main/index',
  web: './src/web/index',
  requires: {
    'vorn.core/account': 'optional',
    'vorn.fernhold/account': 'optional',
    'vorn.shell/navigation': 'optional',
  },
  permissions: { host: ['clipboard', 'dialogs'] },
  domainObjects: [condaObject, condaRuntimeObject],
  contributions: {
    // The plugin restarts the bridge itself, at the next call.
    services: contributionsTo(kernelServicePoint, [
      { id: 'bridge', title: 'Conda bridge', kind: 'daemon', startOn: 'first-use', restart: { policy: 'never' } },
    ]),
    settingsSections: contributionsTo(settingsSectionPoint, [
      {
        id: ENVIRONMENTS_SETTINGS_SECTION,
        title: 'Conda Environments',
        description: 'Manage your conda environments and packages.',
        priority: 80,
        when: { all: [flagContextKey(ENVIRONMENTS_FLAG)] },
      },
    ]),
    settings: contributionsTo(settingPoint, [
      {
        id: 'new-environment',
        title: 'New conda environment',
        section: ENVIRONMENTS_SETTINGS_SECTION,
        keywords: ['python', 'packages', 'import', 'environment.yml'],
      },
    ]),
    deepLinks: contributionsTo(deepLinkPoint, [
      { ...PACKAGE_INSTALL_DEEP_LINK, path: `/settings/${ENVIRONMENTS_SETTINGS_SECTION}` },
    ]),
    tools: contributionsTo(toolPoint, [
      { id: 'conda.setup.open', title: 'Open Conda Environments settings', ...tool },
      { id: 'conda.envs.list', title: 'List conda environments', readOnly: true, ...tool },
      { id: 'conda.envs.create', title: 'Create a conda environment', approval: 'ask', ...tool },
      { id: 'conda.envs.delete', title: 'Delete a conda environment', approval: 'ask', destructive: true, ...tool },
      { id: 'conda.envs.clone', title: 'Clone a conda environment', approval: 'ask', ...tool },
      { id: 'conda.packages.list', title: 'List conda packages', readOnly: true, ...tool },
      { id: 'conda.packages.install', title: 'Install conda packages', approval: 'ask', ...tool },
      { id: 'conda.packages.remove', title: 'Remove conda packages', approval: 'ask', destructive: true, ...tool },
      { id: 'conda.packages.update', title: 'Update conda packages', approval: 'ask', destructive: true, ...tool },
      { id: 'conda.channels.list', title: 'List conda channels', readOnly: true, ...tool },
      { id: 'conda.channels.add', title: 'Add a conda channel', approval: 'ask', ...tool },
      { id: 'conda.channels.remove', title: 'Remove a conda channel', approval: 'ask', ...tool },
      { id: 'conda.repodata.find', title: 'Find conda packages', readOnly: true, ...tool },
    ]),
    chatConfigs: contributionsTo(chatConfigPoint, [{ id: CONDA_CHAT_CONFIG }]),
    llamaRuntimes: contributionsTo(llamaRuntimePoint, [{ id: CONDA_LLAMA_RUNTIME, title: 'Conda' }]),
    permissionRenderers: contributionsTo(permissionRendererPoint, [
      {
        id: CONDA_PERMISSION_RENDERERS.condaTools,
        tools: CONDA_APPROVAL_TOOLS.map((name) => `vorn.environments/${name}`),
      },
      { id: CONDA_PERMISSION_RENDERERS.condaCli },
      { id: CONDA_PERMISSION_RENDERERS.localFileAnswers },
    ]),
    toolRenderers: contributionsTo(toolRendererPoint, [
      {
        id: CONDA_TOOL_RENDERERS.condaPolicy,
        tools: [
          'vorn.environments/conda.envs.create',
          'vorn.environments/conda.envs.clone',
          'vorn.environments/conda.packages.install',
          'vorn.environments/conda.packages.update',
          'vorn.environments/conda.packages.remove',
          'vorn.environments/conda.repodata.find',
        ],
      },
    ]),
    flags: contributionsTo(kernelFlagPoint, [
      {
        id: ENVIRONMENTS_FLAG,
        description: 'Shows Conda Environments: its settings page, the conda agent tools and the conda methods.',
        default: false,
      },
    ]),
    telemetryEvents: contributionsTo(kernelTelemetryEventPoint, [
      { id: ENVIRONMENTS_TELEMETRY_EVENTS.environmentCreated, name: 'Environment Created' },
      { id: ENVIRONMENTS_TELEMETRY_EVENTS.environmentRemoved, name: 'Environment Removed' },
      { id: ENVIRONMENTS_TELEMETRY_EVENTS.packageInstallLinkReceived, name: 'Package Install Link Received' },
      { id: ENVIRONMENTS_TELEMETRY_EVENTS.packageInstallLinkRejected, name: 'Package Install Link Rejected' },
      { id: ENVIRONMENTS_TELEMETRY_EVENTS.environmentPolicyBlocked, name: 'Environment Policy Blocked' },
    ]),
  },
});
