export {
  SIGNED_IN_CONTEXT_KEY,
  AccountOrganization,
  AccountProfile,
  DeviceSignInState,
  AccountState,
  initialAccountState,
  accountObject,
} from './account';
export {
  McpServerMetadata,
  mcpServerPoint,
  AgentExtensionMetadata,
  agentExtensionPoint,
  serverEnvPoint,
  type ServerEnvImplementation,
} from './agentExtensions';
export {
  LOCAL_SERVER_PROVIDER_ID,
  VORN_GATEWAY_PROVIDER_ID,
  STORED_API_KEY_MASK,
  CUSTOM_PROVIDER_API_FORMATS,
  POPULAR_AI_PROVIDERS,
  AuthPrompt,
  AiProviderAuthMethod,
  AiProviderInfo,
  OAuthAuthorization,
  CustomAiProvider,
  aiProviderPoint,
  type AiProviderEntry,
  type AiProviderImplementation,
} from './aiProviders';
export { ChatStamp, ChatConfig, chatConfigPoint, type ChatConfigImplementation } from './chatConfig';
export {
  zudovuzChatMetadata,
  withWorktreeBranch,
  hasZudovuzMetadata,
  metadataWorkspaceId,
  metadataWorkSessionId,
  metadataWorktreeBranch,
  metadataWorkspaceFolders,
} from './chatMetadata';
export {
  ChatFolder,
  ChatError,
  ChatActivity,
  ChatRecord,
  ChatCreateInput,
  PromptPart,
  PromptCommand,
  ChatPrompt,
  ChatsState,
  chatType,
  chatsObject,
} from './chats';
export {
  EXTERNAL_APPS_FLAG,
  PairedApp,
  ExternalAppsListener,
  ExternalAppsPort,
  ExternalAppsState,
  externalAppsObject,
} from './externalApps';
export { GenerateRequest, BranchNameRequest, generationObject } from './generation';
export { corePlugin } from './manifest';
export {
  ModelRef,
  ModelChoice,
  modelKey,
  variantKey,
  ModelInfo,
  RECENT_MODELS_LIMIT,
  ModelPreferences,
  GatewayModelDetail,
  ModelsState,
  modelsObject,
} from './models';
export { PermissionRule, PermissionRequest } from './permissions';
export {
  SERVER_CONNECT_CALLERS,
  SERVER_SERVICE_KEY,
  ZUDOVUZ_MCP_SERVER,
  ServerStatus,
  ServerConnection,
  UserConfigFile,
  noteEdit,
  serverObject,
} from './server';
export { TERMS_ACCEPTED_CONTEXT_KEY, CURRENT_TERMS_VERSION, TermsState, termsObject } from './terms';
export {
  SIGN_IN_REQUIRED_MARKER,
  SIGN_IN_DECLINED_MARKER,
  SignInPrompt,
  ToolMetadata,
  defineTool,
  toolPoint,
  toolApprovalDecision,
  toolPermissionName,
  toolEndpointName,
  toolOutputText,
  type ToolRunContext,
  type ToolImplementation,
} from './tools';
export {
  TERMS_URL,
  VORN_PASS_PRICING_URL,
  ACCOUNT_PROFILE_URL,
  ACCOUNT_CREDITS_URL,
  CUSTOM_PROVIDER_DOCUMENTATION_URL,
  FREE_USE_DOCUMENTATION_URL,
  DEFAULT_API_URL,
  PRODUCT_WEB_HOST,
  FLAG_SERVICE_URL,
  FLAG_ENVIRONMENT_ID,
  ANALYTICS_URL,
  ANALYTICS_PROJECT_KEY,
  PACKAGE_SITE_CLIENT_ID,
  PACKAGE_SITE_DOMAIN,
  PACKAGE_REPOSITORY_DOMAIN,
  CHANNEL_HOST_DOMAIN,
  GITHUB_TOOL_DOWNLOAD_URL,
  NODE_DOWNLOAD_URL,
  UV_INSTALLATION_URL,
  UV_INSTALLER_URL,
  DOCKER_DOWNLOAD_URL,
  PYTHON_DOWNLOAD_URL,
  MODEL_HUB_URL,
  NVIDIA_RECIPES_COMMIT,
  NVIDIA_RECIPES_URL,
} from './webAddresses';
export { WORK_STYLES, WorkStyle, workStyleObject } from './workStyle';
