/*
 * Starts the interface in the element `root`, with error reporting switched on before React gets
 * the element. The address then decides what is drawn: the gallery, which neither boots the
 * renderer nor connects to the shell, or the renderer with its plugins.
 */
import '@vorn/ui/styles.css';
import { GALLERY_SEARCH } from '@vorn/addresses';
import { builtInPlugins } from '@vorn/bundled-plugins';
import { windowPluginEntries } from '@vorn/bundled-plugins/web';
import { bootRenderer, mountRenderer } from '@vorn/kernel/window';
import { keepProcessReady, paceEndlessAnimations } from '@vorn/ui';
import { createRoot } from 'react-dom/client';
import { connectToShell, reportError, reportPageErrors } from '../window-bridge';

const element = document.getElementById('root');
if (!element) throw new Error('Renderer root element was not found.');

reportPageErrors();
paceEndlessAnimations();
keepProcessReady();
const root = createRoot(element, {
  onUncaughtError(error, { componentStack }) {
    console.warn('Uncaught error', error, componentStack);
    reportError(error);
    // Nothing of the page is left.
    globalThis.kernelBridge?.send('window:failed', String(error));
  },
  onCaughtError(error, { componentStack }) {
    console.error(error, componentStack);
    reportError(error);
  },
  onRecoverableError: reportError,
});
// `location.search` is compared whole, with its `?`, so one more parameter already leads to the
// renderer.
if (location.search === GALLERY_SEARCH) {
  // Without `await`: the parts that load late need this module to have ended.
  void import('@vorn/ui/gallery').then(({ Gallery }) => root.render(<Gallery />));
} else {
  // `connectToShell()` runs anew with each call of `boot`, not once for the module.
  const boot = () =>
    bootRenderer({ bundled: builtInPlugins, webEntries: windowPluginEntries, connected: connectToShell() });
  void mountRenderer(root, { boot, onBootError: reportError });
}
