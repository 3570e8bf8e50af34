import { createKernelBridge } from './createKernelBridge';
import { forwardPorts } from './forwardPorts';

// Imported before anything else of the page. An ordinary browser has no shell, and so the page no bridge.
const shell = globalThis.desktopShell;
if (shell) {
  Object.defineProperty(globalThis, 'kernelBridge', { value: Object.freeze(createKernelBridge(shell)) });
  forwardPorts(shell);
}
