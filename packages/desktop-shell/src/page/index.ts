// Functions whose text the main process sends to pages. Each refers to nothing outside itself.
export { bringBackFrame } from './bringBackFrame';
export { changeZoom } from './changeZoom';
export { copyText } from './copyText';
export { createFileChooser } from './createFileChooser';
export { createKit } from './createKit';
export { createMenus } from './createMenus';
export { createMessageBox } from './createMessageBox';
export { describeTarget } from './describeTarget';
export { findIcon } from './findIcon';
export { giveBackStorage } from './giveBackStorage';
export { installBridge } from './installBridge';
export { installSurfaces } from './installSurfaces';
export { limitFrame } from './limitFrame';
export { limitGuest } from './limitGuest';
export { setZoom } from './setZoom';
export { watchFrame } from './watchFrame';
export { watchGuest } from './watchGuest';
