export { startModelHub, type RunningModelHub } from './startModelHub';
