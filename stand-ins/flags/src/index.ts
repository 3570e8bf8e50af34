export { startFlagService } from './startFlagService';
