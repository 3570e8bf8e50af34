export { HOOK_PARTS } from './hookHelpers';
