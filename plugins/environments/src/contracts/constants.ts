/** The feature flag that turns conda on: its settings page, the agent's tools and the methods. */
export const ENVIRONMENTS_FLAG = 'environments-feature';

export const ENVIRONMENTS_SETTINGS_SECTION = 'environments' as const;

/** The key of the service that runs the conda bridge. */
export const CONDA_BRIDGE_SERVICE_KEY = 'vorn.environments/bridge';

/** The agent's tools that change something, so that the user is asked first. */
export const CONDA_APPROVAL_TOOLS = [
  'conda.envs.create',
  'conda.envs.delete',
  'conda.envs.clone',
  'conda.packages.install',
  'conda.packages.remove',
  'conda.packages.update',
  'conda.channels.add',
  'conda.channels.remove',
] as const;

export const CONDA_CHAT_CONFIG = 'conda' as const;
export const CONDA_LLAMA_RUNTIME = 'conda' as const;

export const CONDA_PERMISSION_RENDERERS = {
  condaTools: 'conda-tools',
  condaCli: 'conda-cli',
  localFileAnswers: 'local-file-answers',
} as const;

export const CONDA_TOOL_RENDERERS = { condaPolicy: 'conda-policy' } as const;

/** A link that opens the settings page to install a package. */
export const PACKAGE_INSTALL_DEEP_LINK = {
  id: 'package-install',
  host: 'packages',
  pathParam: 'packageAction',
  query: ['package', 'version', 'channel', 'source'],
} as const;

export const ENVIRONMENTS_TELEMETRY_EVENTS = {
  environmentCreated: 'environment-created',
  environmentRemoved: 'environment-removed',
  packageInstallLinkReceived: 'package-install-link-received',
  packageInstallLinkRejected: 'package-install-link-rejected',
  environmentPolicyBlocked: 'environment-policy-blocked',
} as const;
