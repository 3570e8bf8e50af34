export { createAgentId as createId, timeOfAgentId as timeOfId } from '@vorn/agent-client';
