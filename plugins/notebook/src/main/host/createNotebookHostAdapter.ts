/*
 * Builds the object through which notebook pages reach the dialogs, links and windows of the
 * kernel. The kernel's objects are looked up at the time of each call, and where one is absent the
 * method falls back: null for a file, false for a link, focused for a window. What notebooks
 * report goes the other way, through the event callbacks that are handed in.
 */
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import {
  type FileFilter,
  kernelDialogsObject,
  kernelOsObject,
  kernelWindowsObject,
  type Logger,
  type PluginSdk,
} from '@vorn/kernel';
import { personalFolder } from '@vorn/kernel/files';
import { noteEdit } from '@vorn/plugin-core/contracts';
import { linkNotOpened, showToast } from '@vorn/plugin-shell/contracts';

export interface FileDialogOptions {
  defaultPath?: string;
  filters?: FileFilter[];
}

/** What a notebook told its host. */
export interface NotebookHostEvents {
  dirtyChanged(notebook: { notebookId: string; workSessionId: string; dirty: boolean }): void;
  titleChanged(notebook: { notebookId: string; workSessionId: string; title: string }): void;
  /** The notebook of a pane was saved, or turned out to be known to the runtime by another id. */
  placeChanged(notebook: { paneNotebookId: string; notebookId: string; path: string | undefined }): void;
}

/** What the notebook pages reach of the program. */
export interface NotebookHostAdapter {
  logger: Logger;
  events: NotebookHostEvents;
  defaultSaveDirectory(): string;
  openFile(options: FileDialogOptions): Promise<string | null>;
  saveFile(options: FileDialogOptions): Promise<string | null>;
  openLink(url: string): Promise<boolean>;
  noteEdit(path: string): void;
  isFocused(windowId: string): boolean;
  onFocusChange(windowId: string, listener: (isFocused: boolean) => void): () => void;
}

const LINK_SCHEMES = ['http:', 'https:', 'mailto:'];

export function createNotebookHostAdapter(sdk: PluginSdk, events: NotebookHostEvents): NotebookHostAdapter {
  return {
    logger: sdk.logger,
    events,
    defaultSaveDirectory() {
      const documents = personalFolder('DOCUMENTS');
      return existsSync(documents) ? documents : homedir();
    },
    async openFile(options) {
      const answer = await sdk.domainObjects.get(kernelDialogsObject)?.methods.open(options);
      // Only the first chosen path counts. No dialog object and no path both give null.
      return answer?.paths[0] ?? null;
    },
    async saveFile(options) {
      const answer = await sdk.domainObjects.get(kernelDialogsObject)?.methods.save(options);
      return answer?.path ?? null;
    },
    async openLink(url) {
      // The check with canParse goes first, because the URL constructor throws on text that is no
      // URL. A refused address returns without a toast; only a failed opening shows one.
      if (!URL.canParse(url) || !LINK_SCHEMES.includes(new URL(url).protocol)) return false;
      const os = sdk.domainObjects.get(kernelOsObject);
      const isOpen = (await os?.methods.openExternal({ url }).catch(() => false)) ?? false;
      if (!isOpen) showToast(sdk, linkNotOpened(url));
      return isOpen;
    },
    noteEdit: (path) => noteEdit(sdk, path),
    isFocused: (windowId) => sdk.domainObjects.get(kernelWindowsObject)?.lookup(windowId)?.focused ?? true,
    onFocusChange(windowId, listener) {
      const windows = sdk.domainObjects.get(kernelWindowsObject);
      if (!windows) return () => {};
      // The events come for whichever window changed, so those of other windows are left out here.
      const tell = (isFocused: boolean) => (event: { windowId: string }) => {
        if (event.windowId === windowId) listener(isFocused);
      };
      const stops = [windows.on('focused', tell(true)), windows.on('blurred', tell(false))];
      return () => {
        for (const stop of stops) void stop();
      };
    },
  };
}
