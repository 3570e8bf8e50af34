export { EnvironmentTarget, PackagesInput, UpdatePackagesInput, FindRepodataInput, condaObject } from './conda';
export { condaRuntimeObject, condaExecutablePath } from './condaRuntime';
export {
  ENVIRONMENTS_FLAG,
  ENVIRONMENTS_SETTINGS_SECTION,
  CONDA_BRIDGE_SERVICE_KEY,
  CONDA_APPROVAL_TOOLS,
  ENVIRONMENTS_TELEMETRY_EVENTS,
} from './constants';
export {
  CondaErrorCode,
  condaErrorKind,
  BlockedPackage,
  CondaPolicy,
  formatEnvironmentError,
  parseEnvironmentError,
  type EnvironmentError,
} from './errors';
export {
  isLocalSource,
  isYamlFile,
  CondaPrefix,
  EnvironmentName,
  MatchSpec,
  CondaChannel,
  AGENT_CHANNEL_MESSAGE,
  PackageName,
} from './inputs';
export { CondaJobKind, CondaJobError, CondaJobProgress } from './jobs';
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
  RepodataPackage,
  RepodataFindResult,
} from './records';
