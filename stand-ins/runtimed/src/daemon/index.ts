export { startDaemon, type RunningDaemon } from './startDaemon';
