import { join } from 'node:path';
import type { DevToolsPipe } from '../browser/DevToolsPipe';
import { startExtension } from '../browser/startExtension';

const EXTENSION = {
  manifest: {
    manifest_version: 3,
    name: 'Sign-ins',
    version: '1',
    permissions: ['webRequest', 'webRequestAuthProvider'],
    host_permissions: ['<all_urls>'],
    background: { service_worker: 'worker.js' },
  },
  script: `chrome.webRequest.onAuthRequired.addListener(
    (_request, answer) => answer({ cancel: true }),
    { urls: ['<all_urls>'] },
    ['asyncBlocking'],
  );`,
  isReady: 'Boolean(globalThis.chrome?.webRequest?.onAuthRequired.hasListeners())',
};

/**
 * Refuses the sign-ins that sites want for what their pages load. The browser would ask for them, unseen, and the page would
 * take no more input. Only extensions may answer for it, other than for requests that are all led through here.
 */
export async function refuseSignIns(pipe: DevToolsPipe, folder: string): Promise<void> {
  const { id } = await startExtension(pipe, join(folder, 'sign-ins'), EXTENSION);
  // The worker rests now until there is something to refuse.
  if (id) await pipe.browser.send('Target.detachFromTarget', { sessionId: id });
}
