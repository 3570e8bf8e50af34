/*
 * Gathers the definitions that the kernel brings along into a few read-only lists: domain objects,
 * extension points, object types and context keys. The first three are bundled as
 * builtInKernelDefinitions, in the same shape that a plugin's definitions have. The context keys
 * are exported on their own. Nothing is computed beyond building these constants when the module
 * loads.
 */
import type { DomainObjectDefinition, ObjectTypeDefinition } from '../definitions/domainObjects';
import type { ExtensionPointDefinition } from '../definitions/extensionPoints';
import type { DeclaredContextKey } from '../manifest/contextKeys';
import type { PluginDefinitions } from '../manifest/registrations';
import { kernelAppObject, kernelKeybindingsObject, kernelSystemObject } from './app';
import { kernelAppMenuObject } from './appMenu';
import { kernelCommandPoint } from './commands';
import { kernelFlagPoint, kernelFlagsObject, kernelFlagSourcePoint } from './flags';
import {
  kernelDataCollectionObject,
  kernelIdentityObject,
  kernelIdentityProviderPoint,
  kernelLinkedAccountPoint,
} from './identity';
import {
  kernelClipboardObject,
  kernelDialogsObject,
  kernelKeychainObject,
  kernelNativeThemeObject,
  kernelNotificationsObject,
  kernelOsObject,
  kernelTrashObject,
} from './operatingSystem';
import { kernelDomainObjectsObject, kernelExtensionsObject, kernelPluginsObject } from './plugins';
import { kernelServicePoint, kernelServicesObject } from './services';
import { kernelTelemetryEventPoint, kernelTelemetryObject, kernelTelemetrySinkPoint } from './telemetry';
import { kernelUpdaterObject } from './updater';
import {
  kernelQuitDecision,
  kernelRootPoint,
  kernelWindowCloseDecision,
  kernelWindowsObject,
  kernelWindowType,
  kernelWindowViewPoint,
} from './windows';

/**
 * Importing a definition above is not enough: only what stands in this list reaches
 * builtInKernelDefinitions, so a new domain object of the kernel has to be added here as well.
 */
export const builtInKernelDomainObjects: readonly DomainObjectDefinition[] = [
  kernelAppObject,
  kernelPluginsObject,
  kernelServicesObject,
  kernelDomainObjectsObject,
  kernelExtensionsObject,
  kernelWindowsObject,
  kernelSystemObject,
  kernelKeybindingsObject,
  kernelNativeThemeObject,
  kernelDialogsObject,
  kernelClipboardObject,
  kernelOsObject,
  kernelTrashObject,
  kernelNotificationsObject,
  kernelAppMenuObject,
  kernelKeychainObject,
  kernelUpdaterObject,
  kernelDataCollectionObject,
  kernelIdentityObject,
  kernelFlagsObject,
  kernelTelemetryObject,
];

/**
 * The two decisions, on quitting and on closing a window, are extension points too and stand in
 * the same list as the others.
 */
export const builtInKernelExtensionPoints: readonly ExtensionPointDefinition[] = [
  kernelRootPoint,
  kernelWindowViewPoint,
  kernelCommandPoint,
  kernelServicePoint,
  kernelQuitDecision,
  kernelWindowCloseDecision,
  kernelIdentityProviderPoint,
  kernelLinkedAccountPoint,
  kernelFlagPoint,
  kernelFlagSourcePoint,
  kernelTelemetryEventPoint,
  kernelTelemetrySinkPoint,
];

/**
 * Not exported by itself; it can be reached only through builtInKernelDefinitions.
 */
const objectTypes: readonly ObjectTypeDefinition[] = [kernelWindowType];

/** What the kernel itself defines; it is known before any plugin's. */
export const builtInKernelDefinitions: PluginDefinitions = {
  extensionPoints: builtInKernelExtensionPoints,
  domainObjects: builtInKernelDomainObjects,
  objectTypes,
};

/**
 * Fills in what the global keys have in common and puts the kernel's prefix before the name: `mac`
 * becomes `kernel/mac`.
 */
const globalKey = (name: string, description: string): DeclaredContextKey => ({
  id: `kernel/${name}`,
  owner: 'kernel',
  scope: 'global',
  description,
});

/**
 * The last key is written out in full because its scope is the window, while globalKey gives only
 * global ones. `flag:*` stands for a family of keys, one for each flag name, and not for a single
 * key.
 */
export const kernelContextKeys: readonly DeclaredContextKey[] = [
  globalKey('zudovuz', 'The app runs as the desktop application, not in a standalone browser.'),
  globalKey('mac', 'The app runs on macOS.'),
  globalKey('windows', 'The app runs on Windows.'),
  globalKey('linux', 'The app runs on Linux.'),
  globalKey('safeMode', 'The app started in safe mode, with no plugins.'),
  globalKey('flag:*', 'True while the named feature flag (`kernel/flags`) is `true`.'),
  {
    id: 'kernel/secondaryWindow',
    owner: 'kernel',
    scope: 'window',
    description: 'This window is a secondary window, not the main one.',
  },
];
