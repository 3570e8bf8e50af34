export { AgentPane } from './AgentPane';
export { SessionStarter } from './SessionStarter';
