export { FileIcon } from './FileIcon';
export { fileIconSet } from './fileIcons';
export {
  addFileStatuses,
  clickedTreePath,
  createFileTreeModel,
  type FileStatusEntry,
  FileTree,
  keepTreePlace,
  offerTreeKeyboard,
  showFileStatuses,
  useFileTreeModel,
} from './FileTree';
export { FileTreeHeader } from './FileTreeHeader';
export { searchAnew, updateTreePaths } from './updateTreePaths';
export type { ContextMenuItem, ContextMenuOpenContext, FileTree as FileTreeModel, GitStatusEntry } from '@pierre/trees';
