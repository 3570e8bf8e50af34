import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { DevToolsPipe } from '../browser/DevToolsPipe';

const MANIFEST = {
  manifest_version: 3,
  name: 'Sign-ins',
  version: '1',
  permissions: ['webRequest', 'webRequestAuthProvider'],
  host_permissions: ['<all_urls>'],
  background: { service_worker: 'worker.js' },
};

const WORKER = `chrome.webRequest.onAuthRequired.addListener(
  (_request, answer) => answer({ cancel: true }),
  { urls: ['<all_urls>'] },
  ['asyncBlocking'],
);`;

/**
 * Refuses the sign-ins that sites want for what their pages load. The browser would ask for them, unseen, and the page would
 * take no more input. Only extensions may answer for it, other than for requests that are all led through here.
 */
export async function refuseSignIns({ browser }: DevToolsPipe, folder: string): Promise<void> {
  const path = join(folder, 'sign-ins');
  await mkdir(path, { recursive: true });
  await writeFile(join(path, 'manifest.json'), JSON.stringify(MANIFEST));
  await writeFile(join(path, 'worker.js'), WORKER);
  await browser.send('Extensions.loadUnpacked', { path });
}
