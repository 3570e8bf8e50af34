// Functions whose text the main process sends to pages. Each refers to nothing outside itself.
export { changeZoom } from './changeZoom';
export { copyText } from './copyText';
export { createFileChooser } from './createFileChooser';
export { createKit } from './createKit';
export { createMenus } from './createMenus';
export { createMessageBox } from './createMessageBox';
export { installBridge } from './installBridge';
export { installSurfaces } from './installSurfaces';
export { limitFrame } from './limitFrame';
export { watchFrame } from './watchFrame';
