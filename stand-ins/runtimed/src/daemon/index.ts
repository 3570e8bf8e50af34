export { startDaemon, type DaemonOptions, type RunningDaemon } from './startDaemon';
