export { FileIcon as default } from '@vorn/ui/trees';
