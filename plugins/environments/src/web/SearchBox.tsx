export { SearchBox } from '@vorn/ui';
