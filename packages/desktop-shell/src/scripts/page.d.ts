// How main code sees the functions of `src/page`: it cannot call them, only send their text to a page.

declare const pageFunction: unique symbol;

export type PageFunction = { readonly [pageFunction]: true } & ((...values: never[]) => unknown);

export const bringBackFrame: PageFunction;
export const changeZoom: PageFunction;
export const copyText: PageFunction;
export const createFileChooser: PageFunction;
export const createKit: PageFunction;
export const createMenus: PageFunction;
export const createMessageBox: PageFunction;
export const describeTarget: PageFunction;
export const findIcon: PageFunction;
export const giveBackStorage: PageFunction;
export const holdClipboard: PageFunction;
export const installBridge: PageFunction;
export const installSurfaces: PageFunction;
export const limitFrame: PageFunction;
export const limitGuest: PageFunction;
export const setZoom: PageFunction;
export const watchFrame: PageFunction;
export const watchGuest: PageFunction;
