/*
 * Gathers the chat's extension points and domain objects from their own modules into one value for
 * the kernel. Nothing is defined here.
 */
import type { PluginDefinitions } from '@vorn/kernel';
import { autoApproveObject } from './autoApprove';
import { chatPanesObject } from './chatPanes';
import { clientSlashCommandPoint, composerActionPoint, composerMentionPoint, composerObject } from './composer';
import { draftsObject } from './drafts';
import { htmlPagesObject } from './htmlPages';
import { mediaViewersObject } from './mediaViewers';
import { promptQueuesObject } from './promptQueues';
import {
  markdownExtensionPoint,
  mcpAppPoint,
  modelSourcePoint,
  permissionRendererPoint,
  toolRendererPoint,
} from './transcriptPoints';
import { windowObject } from './window';

/**
 * A new point or object has to be added to its list here as well as exported from its module, or
 * it isn't part of the plugin's definitions.
 */
export const chatDefinitions: PluginDefinitions = {
  extensionPoints: [
    composerActionPoint,
    composerMentionPoint,
    clientSlashCommandPoint,
    toolRendererPoint,
    mcpAppPoint,
    markdownExtensionPoint,
    permissionRendererPoint,
    modelSourcePoint,
  ],
  domainObjects: [
    composerObject,
    draftsObject,
    promptQueuesObject,
    autoApproveObject,
    htmlPagesObject,
    mediaViewersObject,
    chatPanesObject,
    windowObject,
  ],
};
