export { AgentPane } from './AgentPane';
export { MediaPane } from './MediaPane';
export { SessionStarter } from './SessionStarter';
export { toolRenderers } from '../parts/tools/toolRenderers';
export { PlanPane } from './PlanPane';
export { SubagentPane } from './SubagentPane';
export { describeCopies } from '../runtime/thread/revertTo';
