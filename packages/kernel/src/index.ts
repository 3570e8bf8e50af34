// First: schemas take their settings over when they are made.
import './schemaSettings';

export {
  isKernelError,
  KernelError,
  kernelErrorCodes,
  messageOf,
  OPERATION_FAILED,
  type KernelErrorCode,
  type KernelErrorOptions,
} from './errors';
export { isRecord, recordOf } from './records';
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
  DecisionAnswer,
  defineDecision,
  defineExtensionPoint,
  implementedIn,
  type Contribution,
  type ContributionEntry,
  type DecisionDefinition,
  type DecisionHandler,
  type DecisionOutcome,
  type DecisionSpec,
  type ExtensionPointDefinition,
  type ExtensionPointKind,
  type ImplementationSpec,
  type RawContribution,
} from './definitions/extensionPoints';

export {
  AppPhase,
  kernelAppObject,
  kernelKeybindingsObject,
  kernelSystemObject,
  SystemAppearance,
  SystemState,
} from './builtin/app';
export { AppMenuItem, type AppMenuRole, appMenuRoles, kernelAppMenuObject } from './builtin/appMenu';
export { type CommandHandler, CommandMetadata, kernelCommandPoint } from './builtin/commands';
export {
  builtInKernelDefinitions,
  builtInKernelDomainObjects,
  builtInKernelExtensionPoints,
  kernelContextKeys,
} from './builtin/definitions';
export {
  flagContextKey,
  FlagRecord,
  type FlagSource,
  FlagValue,
  kernelFlagPoint,
  kernelFlagsObject,
  kernelFlagSourcePoint,
} from './builtin/flags';
export { type HostPermission, hostPermissions, kernelCallerPermissions } from './builtin/hostPermissions';
export {
  Account,
  type AccountSource,
  IdentityRecord,
  IdentityState,
  kernelDataCollectionObject,
  kernelIdentityObject,
  kernelIdentityProviderPoint,
  kernelLinkedAccountPoint,
} from './builtin/identity';
export {
  ChromeColors,
  FileFilter,
  kernelClipboardObject,
  kernelDialogsObject,
  kernelKeychainObject,
  kernelNativeThemeObject,
  kernelNotificationsObject,
  kernelOsObject,
  kernelTrashObject,
  ThemeSource,
} from './builtin/operatingSystem';
export {
  kernelDomainObjectsObject,
  kernelExtensionsObject,
  kernelPluginsObject,
  PluginIssue,
  PluginState,
  SubscriberRef,
  SubscriptionRecord,
} from './builtin/plugins';
export {
  kernelServicePoint,
  kernelServicesObject,
  type Service,
  SERVICE_DEFAULTS,
  type ServiceContext,
  ServiceKind,
  ServiceMetadata,
  ServiceRecord,
  ServiceStatus,
} from './builtin/services';
export {
  kernelTelemetryEventPoint,
  kernelTelemetryObject,
  kernelTelemetrySinkPoint,
  TelemetryEvent,
  type TelemetryRecord,
  type TelemetrySink,
} from './builtin/telemetry';
export {
  ageBucket,
  countBucket,
  daysSince,
  durationBucket,
  largeCountBucket,
  roundToTen,
} from './builtin/eventBuckets';
export { trackEvent } from './builtin/trackEvent';
export { kernelUpdaterObject, ReleaseNote, UpdateResult, UpdaterState, UpdaterStatus } from './builtin/updater';
export {
  DECISION_TIMEOUT_MS,
  kernelQuitDecision,
  kernelRootPoint,
  kernelWindowCloseDecision,
  kernelWindowsObject,
  kernelWindowType,
  kernelWindowViewPoint,
  WindowRecord,
  WindowRole,
} from './builtin/windows';

export {
  contributionsTo,
  type DeclaredContribution,
  declarePlugin,
  type DeclaredPlugin,
} from './manifest/declarePlugin';
export { PluginManifest, type ContextKeyScope, type PluginManifestInput } from './manifest/schema';
export {
  buildRegistrations,
  type BundledPlugin,
  type PluginDefinitions,
  type PluginRegistration,
} from './manifest/registrations';

export { KeybindingSpec } from './keys/chords';
export { detectPlatform, type Platform } from './keys/platform';

export { Listeners } from './listeners';
export { createValue, type FollowedValue, type Value } from './value';
export { silentLogger, type Logger } from './logger';
export type {
  CallerContext,
  DomainObjectHandle,
  DomainObjectMethods,
  DomainObjectProvider,
  EntryOf,
  EventPayload,
  MethodImplementations,
  StateOf,
  Subscriber,
  TrackCallbacks,
} from './domain-objects/types';
export {
  hostServicesOf,
  whenEnvironmentReady,
  type BrowserGuestHandle,
  type BrowserGuestState,
  type BrowserHost,
  type EmbeddedHost,
  type HostServices,
  type KvStore,
  type PluginFiles,
  type PluginStorage,
  type ProtocolHandler,
  type SecurityProfile,
} from './sdk/hostServices';
export { createCallerGuard } from './sdk/createCallerGuard';
export { onceInPhase } from './sdk/onceInPhase';
export { defineSettings, provideFromStore, provideSettings, provideStored } from './sdk/provideStored';
export { keepDamagedCopy, openRepairedStore } from './sdk/repairedStore';
export {
  definePlugin,
  type AddedContribution,
  type ContributionContext,
  type ContributionOf,
  type DomainObjectContext,
  type DomainObjectProvision,
  type ExclusiveContribution,
  type ImplementationOf,
  type MetadataOf,
  type PluginEntry,
  type PluginSdk,
  type SdkContext,
  type SdkDomainObjects,
  type SdkExtensions,
  type SdkPorts,
  type SdkProvidedDomainObjects,
} from './sdk/types';
export { createBufferedPort, type BufferedPort, type MessageEndpoint } from './transport/BufferedPort';
export type { PortContext, PortHandler } from './transport/PortHandlerRegistry';
export {
  createBridgeTransport,
  PORT_MESSAGE_FIELD,
  type KernelBridge,
  type WindowIdentity,
} from './transport/bridgeTransport';
export { ChannelListenerRegistry } from './transport/ChannelListenerRegistry';
export { createInMemoryTransport, type InMemoryTransport } from './transport/inMemoryTransport';
export { wrapDomPort } from './transport/pagePorts';
export {
  isMainTransport,
  isWindowTransport,
  type KernelTransport,
  type MainTransport,
  type MessageListener,
  type PagePort,
  type RequestHandler,
  type SendOptions,
  type TransportOrigin,
  type TransportPortHandler,
  type WindowTransport,
} from './transport/types';

export { ContextKeyService, type ContextKeyDeclaration, type ContextValues } from './context-keys/ContextKeyService';
export { DomainObjectRegistry, type DomainObjectSnapshot } from './domain-objects/DomainObjectRegistry';
export { ExtensionRegistry } from './extensions/ExtensionRegistry';
export type { ImplementationMap } from './extensions/RemoteImplementations';
export { CommandRegistry, type Command, type CommandRegistryOptions } from './commands/CommandRegistry';
export { anySignal, withTimeout } from './timeouts';
export { createKernelCore } from './core/createKernelCore';
export { ACTIVATION_BUDGET } from './core/PluginActivator';
export { HYDRATE_TIMEOUT_MS } from './core/synchronizeKernels';
export type { KernelCore, KernelCoreOptions } from './core/types';
export { discoverPlugins } from './manifest/discovery';
export { collectContextKeys, isDeclaredContextKey, type DeclaredContextKey } from './manifest/contextKeys';
export { validateContributionEntry, type ContributionCheck } from './manifest/contributions';
export type { DiscoveredPlugin, DiscoveryResult, ManifestContribution } from './manifest/types';
