export { FileIcon } from './FileIcon';
export { fileIconSet } from './fileIcons';
export {
  clickedTreePath,
  createFileTreeModel,
  FileTree,
  keepTreePlace,
  offerTreeKeyboard,
  useFileTreeModel,
} from './FileTree';
export { FileTreeHeader } from './FileTreeHeader';
export { updateTreePaths } from './updateTreePaths';
export type { ContextMenuItem, ContextMenuOpenContext, FileTree as FileTreeModel, GitStatusEntry } from '@pierre/trees';
