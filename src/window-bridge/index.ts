import { appOrigin } from '@vorn/addresses';
import { createKernelBridge } from './createKernelBridge';
import { forwardPorts } from './forwardPorts';
export { reportError, reportPageErrors } from './reportErrors';

/**
 * Gives the page its bridge to the main process. The program's first page loads while the program itself still does, and
 * waits here for its shell. An ordinary browser has no shell, and so the page no bridge.
 */
export async function connectToShell(): Promise<void> {
  if (!globalThis.desktopShell && location.origin === appOrigin) {
    await new Promise((resolve) => addEventListener('desktopshell', resolve, { once: true }));
  }
  const shell = globalThis.desktopShell;
  if (!shell) return;
  Object.defineProperty(globalThis, 'kernelBridge', { value: Object.freeze(createKernelBridge(shell)) });
  forwardPorts(shell);
}
