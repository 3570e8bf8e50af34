/*
 * Gathers the extension points, domain objects and object types of the neighbouring contract
 * modules into one value of the kernel's `PluginDefinitions` type. It defines nothing itself:
 * behaviour and schemas stay in the imported modules, and this value only refers to them.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { cleanupSectionPoint, sessionCleanupObject, sessionCleanupRulePoint } from './cleanup';
import { layoutPresetsObject } from './layoutPresets';
import { openerPoint } from './openers';
import { fileType, panesObject, paneType, urlType } from './panes';
import {
  newWorkSessionOptionPoint,
  paneKindPoint,
  permissionAutoAnswerPoint,
  resourceActionPoint,
  savedSourcePoint,
  workSessionActionPoint,
  workSessionDecorationPoint,
  workSessionFacetPoint,
  workSessionGroupingPoint,
  workSessionListActionPoint,
  workSessionMenuPoint,
  workSessionStarterPoint,
  workSessionsViewPoint,
  workspaceSourcePoint,
} from './points';
import { savedItemsObject } from './savedItems';
import { workSessionsObject, workSessionType } from './sessions';
import { vcsPoint } from './vcs';
import { fileWatcherObject } from './watcher';
import { windowObject } from './window';
import { workspacesObject, workspaceType } from './workspaces';

/**
 * The annotation checks the shape of the three lists, not whether they are complete. A new point,
 * object or type that is exported from its own module but left out here still compiles, so add it
 * to the matching list as well. `fileType` and `urlType` stand among the object types without a
 * domain object named after them.
 */
export const workSessionsDefinitions: PluginDefinitions = {
  extensionPoints: [
    vcsPoint,
    openerPoint,
    paneKindPoint,
    workSessionMenuPoint,
    workSessionDecorationPoint,
    workSessionFacetPoint,
    workSessionGroupingPoint,
    workSessionsViewPoint,
    workSessionActionPoint,
    workSessionListActionPoint,
    newWorkSessionOptionPoint,
    workSessionStarterPoint,
    permissionAutoAnswerPoint,
    savedSourcePoint,
    workspaceSourcePoint,
    resourceActionPoint,
    sessionCleanupRulePoint,
    cleanupSectionPoint,
  ],
  domainObjects: [
    workspacesObject,
    fileWatcherObject,
    workSessionsObject,
    panesObject,
    windowObject,
    layoutPresetsObject,
    savedItemsObject,
    sessionCleanupObject,
  ],
  objectTypes: [workspaceType, workSessionType, paneType, fileType, urlType],
};
