export {
  ApprovalMode,
  AutoApproveState,
  autoApproveObject,
  isPersonOnlyRequest,
  autoApproveMode,
  shouldAutoApprove,
} from './autoApprove';
export {
  AGENT_PANE_KIND,
  PLAN_PANE_KIND,
  SUBAGENT_PANE_KIND,
  MEDIA_PANE_KIND,
  chatPanesObject,
  chatRef,
  paneChatId,
  subagentChatId,
  paneMetadataChatId,
  parentChatMetadata,
  planPaneMetadata,
  agentPaneId,
  subagentPaneId,
  mediaPaneId,
  type PlanAnchor,
} from './chatPanes';
export { chatCommandIds, chatTelemetryEvents } from './commands';
export { composerObject, composerActionPoint, composerMentionPoint, clientSlashCommandPoint } from './composer';
export { ComposerContext, withComposerContext } from './composerContext';
export {
  ChatDraft,
  closedPaneAgentKey,
  closedPaneKey,
  DraftsState,
  draftsObject,
  DraftText,
  SentPrompt,
  SentWords,
  UnfinishedText,
} from './drafts';
export {
  PAGE_FRAME_HOST,
  HTML_PAGE_FRAME_PATH,
  MCP_APP_FRAME_PATH,
  FRAME_READY_MESSAGE,
  FRAME_HTML_MESSAGE,
  HTML_RENDER_TOOL_KEY,
  MAX_FRAME_HEIGHT,
  HtmlRenderInput,
  HTML_RENDER_DESCRIPTION,
  visualsGuidance,
  isHtmlRenderTool,
  parseHtmlRenderInput,
  clampFrameHeight,
  HtmlPageSaveInput,
  htmlPagesObject,
  pageFileName,
} from './htmlPages';
export { chatPlugin } from './manifest';
export {
  MediaItem,
  mediaItemSize,
  MAX_VIEWER_ITEMS,
  mediaViewerKey,
  mediaViewersObject,
  isMediaItem,
  mediaItemLabel,
} from './mediaViewers';
export {
  QueuedText,
  AttachmentPreview,
  QueuedPrompt,
  QueuedPromptItem,
  SentPromptItem,
  PromptQueueView,
  promptQueuesObject,
  promptLabel,
  withEditedText,
} from './promptQueues';
export {
  toolRendererPoint,
  mcpAppPoint,
  markdownExtensionPoint,
  permissionRendererPoint,
  permissionRendererMatches,
  modelSourcePoint,
  type ToolCategory,
} from './transcriptPoints';
export type {
  ComposerButton,
  ComposerMenu,
  ComposerPopoverTrigger,
  ComposerActionImplementation,
  MentionContext,
  MentionItem,
  ResolvedMention,
  MentionSourceImplementation,
  ToolCall,
  ToolRendererImplementation,
  McpAppImplementation,
  MarkdownContext,
  MarkdownExtensionImplementation,
  RendererPermissionRequest,
  PermissionRendererImplementation,
  ModelSourceState,
  ModelSourceImplementation,
} from './views';
export { FOCUS_AVAILABLE_CONTEXT_KEY, chatWindowObject } from './window';
