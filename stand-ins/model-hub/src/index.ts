export { startModelHub } from './startModelHub';
