export {
  ApprovalMode,
  AutoApproveState,
  autoApproveObject,
  isPersonOnlyRequest,
  isAlwaysShownRequest,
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
export {
  composerObject,
  composerActionPoint,
  composerMentionPoint,
  SlashCommandName,
  clientSlashCommandPoint,
} from './composer';
export { ComposerContext, withComposerContext } from './composerContext';
export { chatDefinitions } from './definitions';
export { ChatDraft, closedPaneKey, DraftsState, draftsObject } from './drafts';
export {
  PAGE_FRAME_HOST,
  HTML_PAGE_FRAME_PATH,
  MCP_APP_FRAME_PATH,
  FRAME_READY_MESSAGE,
  FRAME_HTML_MESSAGE,
  HTML_RENDER_TOOL_KEY,
  LEGACY_HTML_RENDER_TOOL,
  MAX_FRAME_HEIGHT,
  MAX_PAGE_LENGTH,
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
export { chatManifest } from './manifest';
export {
  MediaItem,
  mediaItemSize,
  fitsMediaBudget,
  MAX_VIEWER_ITEMS,
  MediaItems,
  MediaViewerAddress,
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
  PromptQueueView,
  promptQueuesObject,
  promptLabel,
  withEditedText,
} from './promptQueues';
export {
  TOOL_CATEGORIES,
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
  ComposerMenuItem,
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
export { COMPOSER_FOCUSED_CONTEXT_KEY, FOCUS_AVAILABLE_CONTEXT_KEY, windowObject } from './window';
