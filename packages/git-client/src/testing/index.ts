export { createHostileRepository } from './hostileRepository';
export { commit, git } from './git';
export { renameInIndex } from './renameInIndex';
