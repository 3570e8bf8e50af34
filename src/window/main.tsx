// First: the kernel finds the bridge when it is loaded.
import '../window-bridge';
import '@vorn/ui/styles.css';
import { builtInPlugins } from '@vorn/bundled-plugins';
import { windowPluginEntries } from '@vorn/bundled-plugins/web';
import { bootRenderer, mountRenderer } from '@vorn/kernel/window';
import { createRoot } from 'react-dom/client';

const element = document.getElementById('root');
// Without this check `element` may be null by its type, which `createRoot` does not accept.
if (!element) throw new Error('Renderer root element was not found.');

const root = createRoot(element, {
  onUncaughtError: (error, { componentStack }) => console.warn('Uncaught error', error, componentStack),
});
// `boot` goes in as a function, so booting starts when `mountRenderer` calls it and not while its
// arguments are built.
void mountRenderer(root, { boot: () => bootRenderer({ bundled: builtInPlugins, webEntries: windowPluginEntries }) });
