/*
 * Gathers the extension points, domain objects and object types of the sibling contracts into one
 * plain value, without the plugin's id, entry, context keys or contributions.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { accountObject } from './account';
import { agentExtensionPoint, mcpServerPoint, serverEnvPoint } from './agentExtensions';
import { aiProviderPoint } from './aiProviders';
import { chatConfigPoint } from './chatConfig';
import { chatsObject, chatType } from './chats';
import { externalAppsObject } from './externalApps';
import { generationObject } from './generation';
import { modelsObject, modelType } from './models';
import { serverObject } from './server';
import { termsObject } from './terms';
import { toolApprovalDecision, toolPoint } from './tools';
import { workStyleObject } from './workStyle';

/**
 * Holds the same three lists as `corePlugin` in `./manifest`, written out separately. Nothing here
 * ties the two together, so a point or object added to one must be added to the other by hand.
 */
export const coreDefinitions: PluginDefinitions = {
  extensionPoints: [
    aiProviderPoint,
    mcpServerPoint,
    agentExtensionPoint,
    serverEnvPoint,
    chatConfigPoint,
    toolPoint,
    toolApprovalDecision,
  ],
  domainObjects: [
    serverObject,
    accountObject,
    termsObject,
    chatsObject,
    generationObject,
    modelsObject,
    externalAppsObject,
    workStyleObject,
  ],
  objectTypes: [chatType, modelType],
};
