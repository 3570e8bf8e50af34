export { ProgramFolder } from './ProgramFolder';
export { failTrial, leaveTrial, passTrial, tryNextVersion } from './tryNextVersion';
export type { FailedVersion } from './tryNextVersion';
