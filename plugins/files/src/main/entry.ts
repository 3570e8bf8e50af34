import { definePlugin } from '@vorn/kernel';
import { provideDocuments } from './documents/provideDocuments';
import { createEditorLauncher } from './editors/createEditorLauncher';
import { provideOpenFiles } from './open-files/provideOpenFiles';
import { titleFilePanes } from './titleFilePanes';

export const filesMainPlugin = definePlugin({
  register(sdk) {
    provideDocuments(sdk, createEditorLauncher());
    provideOpenFiles(sdk);
    titleFilePanes(sdk);
  },
});
