import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { DevToolsPipe, DevToolsSession } from './DevToolsPipe';

interface Extension {
  manifest: object;
  /** Of its worker. */
  script: string;
  /** What is true in the worker once it has what it needs, a moment after it appears. */
  isReady: string;
}

/** On a busy machine a late worker is better than none. */
const WORKER_LIMIT_MS = 20_000;

/** Loads an extension that is written to the folder, and answers its worker once that is ready. */
export async function startExtension(pipe: DevToolsPipe, path: string, extension: Extension): Promise<DevToolsSession> {
  await mkdir(path, { recursive: true });
  await writeFile(join(path, 'manifest.json'), JSON.stringify(extension.manifest));
  await writeFile(join(path, 'worker.js'), extension.script);
  const { browser } = pipe;
  const { id } = await browser.send('Extensions.loadUnpacked', { path });
  const worker = await until(async () => {
    const { targetInfos } = await browser.send('Target.getTargets');
    return targetInfos.find(({ type, url }) => type === 'service_worker' && url.includes(id));
  });
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId: worker.targetId, flatten: true });
  const session = pipe.session(sessionId);
  await until(async () => {
    const { result } = await session.send('Runtime.evaluate', { expression: extension.isReady });
    return result.value === true;
  });
  return session;
}

async function until<Result>(look: () => Promise<Result>): Promise<NonNullable<Result>> {
  for (const start = Date.now(); Date.now() - start < WORKER_LIMIT_MS; await wait(20)) {
    const found = await look();
    if (found) return found;
  }
  throw new Error('The worker of the extension did not start.');
}
