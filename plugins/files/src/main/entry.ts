/*
 * Puts the main part of the plugin together when the kernel registers it. The documents come
 * first, because the open tool is given their existingPaths to check files with; the other parts
 * need nothing but the sdk.
 */
import { definePlugin } from '@vorn/kernel';
import { filesPlugin } from '../contracts';
import { provideDocuments } from './documents/provideDocuments';
import { createEditorLauncher } from './editors/createEditorLauncher';
import { keepSessionsWithUnsavedFiles } from './open-files/keepSessionsWithUnsavedFiles';
import { provideOpenFiles } from './open-files/provideOpenFiles';
import { createOpenFileTool } from './open-tool/openFileTool';
import { titleFilePanes } from './titleFilePanes';

export const filesMainPlugin = definePlugin({
  register(sdk) {
    const documents = provideDocuments(sdk, createEditorLauncher());
    titleFilePanes(sdk);
    provideOpenFiles(sdk);
    keepSessionsWithUnsavedFiles(sdk);
    sdk.extensions.implement(filesPlugin.tools.open, createOpenFileTool(sdk, documents));
  },
});
