export { FolderUpdater } from './FolderUpdater';
export type { PlatformUpdater } from './FolderUpdater';
