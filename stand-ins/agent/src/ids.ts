export { createAgentId as createId } from '@vorn/agent-client';
