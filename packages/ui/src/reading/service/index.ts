export type { FocusController } from './FocusController';
export { ReadingService } from './ReadingService';
export type { ReadingPreferences, ReadingPreferencesStore, ReadingProgram, ReadingReports } from './ReadingService';
export type {
  FocusEntryContext,
  FocusEntrySource,
  FocusExitReason,
  FocusLayer,
  FocusSession,
  FocusSource,
  FocusVisitSummary,
  ReadingTarget,
  ReplyTarget,
} from './types';
