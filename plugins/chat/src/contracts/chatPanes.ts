import { defineDomainObject, emptyRecord, isObjectRef, objectRef, type ObjectRef } from '@vorn/kernel';
import { chatType } from '@vorn/plugin-core/contracts';
import type { Pane } from '@vorn/plugin-work-sessions/contracts';

export const AGENT_PANE_KIND = 'vorn.chat/agent';
export const PLAN_PANE_KIND = 'vorn.chat/plan';
export const SUBAGENT_PANE_KIND = 'vorn.chat/subagent';
export const MEDIA_PANE_KIND = 'vorn.chat/media';

/** Keeps panes and chats in step; it has nothing to read or call. */
export const chatPanesObject = defineDomainObject({
  id: 'vorn.chat/chat-panes',
  home: 'main',
  description: 'Keeps agent and subagent panes synchronized with their work sessions and chats.',
  state: emptyRecord,
});

type ShownPane = Pick<Pane, 'object' | 'metadata'>;

export function chatRef(chatId: string): ObjectRef {
  return objectRef(chatType, chatId);
}

/** The chat that a pane shows, by its reference or else by its metadata; null when neither names one. */
export function paneChatId(pane: ShownPane, metadataKey = 'chatId'): string | null {
  return isObjectRef(chatType, pane.object) ? pane.object.id : pane.metadata[metadataKey] || null;
}

export function subagentChatId(pane: ShownPane): string | null {
  return paneChatId(pane, 'childSessionId');
}

/** The chat that the metadata names, whatever the pane's reference is: for a subagent's pane the parent chat. */
export function paneMetadataChatId(pane: ShownPane): string | null {
  return pane.metadata.chatId || null;
}

export function parentChatMetadata(chatId: string | null | undefined): Record<string, string> {
  return chatId ? { chatId } : {};
}

export interface PlanAnchor {
  anchorCallId: string;
  newestAnchorCallId: string;
}

export function planPaneMetadata(anchor: PlanAnchor): Record<string, string> {
  return {
    planAnchorCallId: anchor.anchorCallId,
    planNewestAnchorCallIdAtOpen: anchor.newestAnchorCallId,
  };
}

/** The pane that is opened by itself on a work session's first chat. */
export function agentPaneId(workSessionId: string): string {
  return `agent:${workSessionId}`;
}

export function subagentPaneId(childSessionId: string): string {
  return `subagent:${childSessionId}`;
}

export function mediaPaneId(chatId: string | null | undefined): string {
  return `media:${chatId || 'draft'}`;
}
