export {
  isKernelError,
  KernelError,
  kernelErrorCodes,
  messageOf,
  OPERATION_FAILED,
  type KernelErrorCode,
  type KernelErrorOptions,
} from './errors';
export {
  fromErrorPayload,
  invokeHandler,
  toErrorPayload,
  unwrapReply,
  type ErrorPayload,
  type ReplyEnvelope,
} from './replies';
export {
  ContextKeyName,
  isLocalName,
  isPluginId,
  isQualifiedId,
  KERNEL_OWNER,
  LocalName,
  ownerOf,
  parseQualifiedId,
  PluginId,
  QualifiedId,
  qualifyId,
} from './ids';
export { DisposableStore, type Disposer } from './disposables';

export { emptyRecord, noValue } from './definitions/schemas';
export { evaluateWhen, WhenClause, whenKeys } from './definitions/when';
export {
  defineDomainObject,
  defineMethod,
  defineObjectType,
  isObjectRef,
  objectRef,
  type DomainObjectDefinition,
  type EventDefinitions,
  type KernelProcess,
  type MethodDefinition,
  type MethodDefinitions,
  type ObjectRef,
  type ObjectTypeDefinition,
} from './definitions/domainObjects';
export {
  defineDecision,
  defineExtensionPoint,
  implementedIn,
  type Contribution,
  type ContributionEntry,
  type DecisionAnswer,
  type DecisionDefinition,
  type DecisionHandler,
  type DecisionOutcome,
  type DecisionSpec,
  type ExtensionPointDefinition,
  type ExtensionPointKind,
  type ImplementationSpec,
  type RawContribution,
} from './definitions/extensionPoints';

export { flagContextKey, FlagValue } from './builtin/flags';
export { hostPermissions, kernelCallerPermissions, type HostPermission } from './builtin/hostPermissions';

export { PluginManifest, type ContextKeyScope, type PluginManifestInput } from './manifest/schema';
export {
  buildRegistrations,
  type BundledPlugin,
  type PluginDefinitions,
  type PluginRegistration,
} from './manifest/registrations';

export { KeybindingSpec } from './keys/chords';
export { detectPlatform, type Platform } from './keys/platform';
