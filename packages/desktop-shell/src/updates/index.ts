export { FolderUpdater } from './FolderUpdater';
export type { PlatformUpdater } from './FolderUpdater';
export { ProgramFolder } from './ProgramFolder';
export { leaveTrial, passTrial, tryNextVersion } from './tryNextVersion';
export type { FailedVersion } from './tryNextVersion';
