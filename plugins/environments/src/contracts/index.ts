export { EnvironmentTarget, PackagesInput, UpdatePackagesInput, FindRepodataInput, condaObject } from './conda';
export { condaRuntimeObject, condaExecutablePath } from './condaRuntime';
export {
  ENVIRONMENTS_FLAG,
  ENVIRONMENTS_SETTINGS_SECTION,
  CONDA_BRIDGE_SERVICE_KEY,
  CONDA_APPROVAL_TOOLS,
  CONDA_CHAT_CONFIG,
  CONDA_LLAMA_RUNTIME,
  CONDA_PERMISSION_RENDERERS,
  CONDA_TOOL_RENDERERS,
  PACKAGE_INSTALL_DEEP_LINK,
  ENVIRONMENTS_TELEMETRY_EVENTS,
} from './constants';
export {
  CONDA_BRIDGE_ERROR_CODES,
  CondaErrorCode,
  condaErrorKind,
  BlockedPackage,
  CondaPolicy,
  POLICY_LINE_PREFIX,
  formatEnvironmentError,
  splitPolicySuffix,
  parseEnvironmentError,
  type EnvironmentError,
} from './errors';
export {
  isLocalSource,
  isYamlFile,
  EnvironmentName,
  CondaPrefix,
  MatchSpec,
  CondaChannel,
  AGENT_CHANNEL_MESSAGE,
  AgentChannel,
  EnvironmentFilePath,
  EnvironmentFile,
  StagedHandle,
  PackageName,
  RepodataQuery,
  Subdir,
} from './inputs';
export { CondaProvider, CondaJobKind, CondaJobError, CondaJobProgress } from './jobs';
export { environmentsPlugin } from './manifest';
export {
  CondaStatus,
  CondaEnvironment,
  CondaPackage,
  CondaDistribution,
  PrefixCheckReason,
  PrefixCheck,
  PackageChange,
  TransactionPreview,
  ResolvedChannel,
  RepodataVersion,
  RepodataPackage,
  RepodataFindResult,
} from './records';
