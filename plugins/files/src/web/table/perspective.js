// The types of these packages do not pass the compiler; those that are used stand in perspective.d.ts.

import '@perspective-dev/viewer/dist/css/pro.css';
import '@perspective-dev/viewer/dist/css/pro-dark.css';
import './table.css';

export { default as engine } from '@perspective-dev/client';
export { HTMLPerspectiveViewerDatagridPluginElement as GridElement } from '@perspective-dev/viewer-datagrid';
export { init_client as startViewer } from '@perspective-dev/viewer';
export * as viewerModule from '@perspective-dev/viewer/dist/wasm/perspective-viewer.js';
