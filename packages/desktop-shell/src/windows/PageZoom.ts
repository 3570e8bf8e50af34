import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { changeZoom, setZoom } from '#page';
import type { DevToolsPipe, DevToolsSession } from '../browser/DevToolsPipe';
import { ZOOM_EXTENSION } from '../browser/flags';
import { scriptOf } from '../scripts/scriptOf';

const MANIFEST = {
  manifest_version: 3,
  name: 'Zoom',
  version: '1',
  key: ZOOM_EXTENSION.key,
  permissions: ['settingsPrivate'],
  background: { service_worker: 'worker.js' },
};
/** On a busy machine a late zoom is better than none. */
const WORKER_LIMIT_MS = 20_000;

/**
 * Makes pages larger or smaller, as the browser's own menu would; Chromium remembers it. Only extensions may do
 * that, so the first time an empty one is loaded, and its worker is told what to do.
 */
export class PageZoom {
  #worker: Promise<DevToolsSession> | undefined;
  #queue: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly pipe: DevToolsPipe,
    private readonly folder: string,
  ) {}

  /** Makes all pages one step larger or smaller, or brings them back to their actual size. */
  change(step: -1 | 0 | 1): Promise<void> {
    return this.#run(scriptOf(changeZoom, step));
  }

  /** Zooms the page of one of the browser's windows, and with it all pages of its host. */
  set(windowId: number, factor: number): Promise<void> {
    return this.#run(scriptOf(setZoom, windowId, factor));
  }

  /** One after another: each step begins where the last one ended. */
  #run(expression: string): Promise<void> {
    const changed = this.#queue.then(() => this.#evaluate(expression));
    this.#queue = changed.catch(() => {
      // The worker may have gone; the next step starts another.
      this.#worker = undefined;
    });
    return changed;
  }

  async #evaluate(expression: string) {
    this.#worker ??= this.#start();
    const worker = await this.#worker;
    const { exceptionDetails } = await worker.send('Runtime.evaluate', { expression, awaitPromise: true });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  }

  async #start(): Promise<DevToolsSession> {
    const path = join(this.folder, 'zoom');
    await mkdir(path, { recursive: true });
    await writeFile(join(path, 'manifest.json'), JSON.stringify(MANIFEST));
    await writeFile(join(path, 'worker.js'), '');
    const { browser } = this.pipe;
    const { id } = await browser.send('Extensions.loadUnpacked', { path });
    const worker = await this.#until(async () => {
      const { targetInfos } = await browser.send('Target.getTargets');
      return targetInfos.find(({ type, url }) => type === 'service_worker' && url.includes(id));
    });
    const { sessionId } = await browser.send('Target.attachToTarget', { targetId: worker.targetId, flatten: true });
    const session = this.pipe.session(sessionId);
    // The worker gets its powers a moment after it appears.
    await this.#until(async () => {
      const { result } = await session.send('Runtime.evaluate', { expression: 'Boolean(globalThis.chrome?.tabs)' });
      return result.value === true;
    });
    return session;
  }

  async #until<Result>(look: () => Promise<Result>): Promise<NonNullable<Result>> {
    for (const start = Date.now(); Date.now() - start < WORKER_LIMIT_MS; await wait(20)) {
      const found = await look();
      if (found) return found;
    }
    throw new Error('The worker of the extension did not start.');
  }
}
