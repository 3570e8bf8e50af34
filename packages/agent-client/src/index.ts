export { createAgentClient } from './AgentClient';
export type { AgentClient, AgentClientOptions, CallOptions } from './AgentClient';
export { type AgentConnection, authorizationFor, connectAgent } from './connectAgent';
export type { CallResult, ClientCore, RequestOptions } from './ClientCore';
export { copiesOf } from './copiesOf';
export { createAgentId, timeOfAgentId } from './createAgentId';
export { moveDirectoryHeadersToQuery, resolveDirectoryHeader } from './directoryHeaders';
export type { Endpoint, Verb } from './endpoint';
export { agentEndpoints, listEndpoints } from './endpoints';
export { AgentCallError } from './errors';
export type { AgentEventPayload, AgentEventProperties, AgentEventType, GlobalAgentEvent } from './events';
export { fillMcpTemplate, toAgentMcpEntry, unknownMcpKeys } from './mcpConfig';
export type {
  AccountProfile,
  AgentConfig,
  AgentError,
  AgentMessage,
  AgentMessageInfo,
  AgentPart,
  AgentRecord,
  AgentSession,
  AnswerFormat,
  AssistantMessageInfo,
  AuthStatus,
  CommandRecord,
  FileChange,
  FilePart,
  FileRecord,
  GitPlace,
  ManagedSignInState,
  McpStatus,
  ModelReference,
  OAuthAuthorization,
  PermissionAction,
  PermissionRecord,
  PermissionReply,
  PermissionRule,
  ProjectRecord,
  PromptPart,
  ProviderList,
  ProviderModel,
  ProviderRecord,
  ProviderSignInMethod,
  Question,
  QuestionRecord,
  ReasoningPart,
  SessionModel,
  SessionModelUsage,
  SessionStatus,
  SkillRecord,
  TextPart,
  TokenUsage,
  ToolCallReference,
  ToolPart,
  ToolState,
  UserMessageInfo,
  WorkspaceRevert,
} from './records';
export { buildRequestParams } from './requestParams';
export { createSseFrameSplitter, SseEventTooLargeError } from './sse/frames';
export { openSseStream } from './sse/stream';
export type { SseEvent, SseOptions } from './sse/stream';
export { createDispatcher, type Dispatcher, patientDispatcher, sendWithoutTimeout } from './transport';
