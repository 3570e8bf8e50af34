export { ProgramFolder } from './ProgramFolder';
export { leaveTrial, passTrial, tryNextVersion } from './tryNextVersion';
export type { FailedVersion } from './tryNextVersion';
