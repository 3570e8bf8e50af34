export type { Fault } from './debug/Faults';
export { startAgent } from './startAgent';
export type { AgentOptions, RunningAgent } from './startAgent';
export { version } from './version';
