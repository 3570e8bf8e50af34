// First: schemas take their settings over when they are made.
import './schemaSettings';

export { ifMissing, isKernelError, KernelError, messageOf, type KernelErrorCode } from './errors';
export { isRecord, recordOf } from './records';
export { decodeEscapes } from './decodeEscapes';
export { personEnvironment } from './personEnvironment';
export { invokeHandler, type ReplyEnvelope } from './replies';
export { isPluginId, isQualifiedId, KERNEL_OWNER, ownerOf, qualifyId } from './ids';
export { DisposableStore, type Disposer } from './disposables';

export { emptyRecord, noValue } from './definitions/schemas';
export { WhenClause } from './definitions/when';
export {
  defineDomainObject,
  defineMethod,
  defineObjectType,
  isObjectRef,
  objectRef,
  type DomainObjectDefinition,
  type ObjectRef,
} from './definitions/domainObjects';
export {
  defineDecision,
  defineExtensionPoint,
  implementedIn,
  type Contribution,
  type DecisionOutcome,
  type ExtensionPointDefinition,
} from './definitions/extensionPoints';

export { kernelAppObject, kernelKeybindingsObject, kernelSystemObject, SystemState } from './builtin/app';
export { AppMenuItem, type AppMenuRole, kernelAppMenuObject } from './builtin/appMenu';
export { CommandMetadata, kernelCommandPoint } from './builtin/commands';
export { builtInKernelDefinitions, kernelContextKeys } from './builtin/definitions';
export {
  flagContextKey,
  FlagRecord,
  type FlagSource,
  FlagValue,
  kernelFlagPoint,
  kernelFlagsObject,
  kernelFlagSourcePoint,
} from './builtin/flags';
export { type HostPermission } from './builtin/hostPermissions';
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
} from './builtin/operatingSystem';
export {
  kernelDomainObjectsObject,
  kernelPluginsObject,
  PluginIssue,
  PluginState,
  SubscriptionRecord,
} from './builtin/plugins';
export {
  kernelServicePoint,
  kernelServicesObject,
  type Service,
  type ServiceContext,
  ServiceMetadata,
  ServiceRecord,
} from './builtin/services';
export {
  kernelTelemetryEventPoint,
  kernelTelemetryObject,
  kernelTelemetrySinkPoint,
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
export { kernelUpdaterObject, ReleaseNote, UpdateResult, UpdaterState } from './builtin/updater';
export {
  kernelQuitDecision,
  kernelRootPoint,
  kernelWindowCloseDecision,
  kernelWindowsObject,
  kernelWindowViewPoint,
  WindowRecord,
} from './builtin/windows';

export { contributionsTo, declarePlugin, type DeclaredPlugin } from './manifest/declarePlugin';
export { PluginManifest, type PluginManifestInput } from './manifest/schema';
export { buildRegistrations, type PluginRegistration } from './manifest/registrations';

export { KeybindingSpec } from './keys/chords';
export { type Platform } from './keys/platform';

export { createQueue } from './createQueue';
export { shareRuns } from './shareRuns';
export { Listeners } from './listeners';
export { createValue, type Value } from './value';
export { logFailure, silentLogger, type Logger } from './logger';
export type {
  CallerContext,
  DomainObjectHandle,
  DomainObjectMethods,
  DomainObjectProvider,
  MethodImplementations,
  StateOf,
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
  type PluginStorage,
  type ProtocolHandler,
} from './sdk/hostServices';
export { requireObject } from './sdk/requireObject';
export { createCallerGuard } from './sdk/createCallerGuard';
export { onceInPhase } from './sdk/onceInPhase';
/** @public */
export { defineSettings, provideSettings } from './sdk/provideStored';
export { provideFromStore, provideStored } from './sdk/provideStored';
export { keepDamagedCopy, openRepairedStore } from './sdk/repairedStore';
export {
  definePlugin,
  type AddedContribution,
  type ContributionOf,
  type DomainObjectContext,
  type PluginEntry,
  type PluginSdk,
  type SdkDomainObjects,
  type SdkExtensions,
} from './sdk/types';
export { createBufferedPort, type BufferedPort } from './transport/BufferedPort';
export { PORT_MESSAGE_FIELD, type KernelBridge, type WindowIdentity } from './transport/bridgeTransport';
export { ChannelListenerRegistry } from './transport/ChannelListenerRegistry';
export { createInMemoryTransport } from './transport/inMemoryTransport';
export {
  type MainTransport,
  type MessageListener,
  type RequestHandler,
  type SendOptions,
  type TransportOrigin,
  type TransportPortHandler,
} from './transport/types';

export { CommandRegistry, type Command } from './commands/CommandRegistry';
export { anySignal, withTimeout } from './timeouts';
export { createKernelCore } from './core/createKernelCore';
export { discoverPlugins } from './manifest/discovery';
