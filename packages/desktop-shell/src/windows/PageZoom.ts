import { join } from 'node:path';
import { changeZoom, setZoom } from '#page';
import type { DevToolsPipe, DevToolsSession } from '../browser/DevToolsPipe';
import { ZOOM_EXTENSION } from '../browser/flags';
import { startExtension } from '../browser/startExtension';
import { scriptOf } from '../scripts/scriptOf';

const EXTENSION = {
  manifest: {
    manifest_version: 3,
    name: 'Zoom',
    version: '1',
    key: ZOOM_EXTENSION.key,
    permissions: ['settingsPrivate'],
    background: { service_worker: 'worker.js' },
  },
  script: '',
  isReady: 'Boolean(globalThis.chrome?.tabs)',
};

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
    this.#worker ??= startExtension(this.pipe, join(this.folder, 'zoom'), EXTENSION);
    const worker = await this.#worker;
    const { exceptionDetails } = await worker.send('Runtime.evaluate', { expression, awaitPromise: true });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  }
}
