export { startAgent } from './startAgent';
export type { AgentOptions, RunningAgent } from './startAgent';
