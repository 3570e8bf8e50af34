export { startFlagService, type FlagServiceOptions, type RunningFlagService } from './startFlagService';
