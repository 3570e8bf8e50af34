import { copyFile, mkdir, rename, rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import type { DevToolsSession } from './browser/DevToolsPipe';
import type { Dialogs } from './DesktopShell';

type State = 'completed' | 'canceled';

/** Asks where a download belongs while it is already coming in. */
export async function handleDownloads(
  browser: DevToolsSession,
  folder: string,
  dialogs: Dialogs,
  onError: (message: string, error: unknown) => void,
): Promise<void> {
  const endings = new Map<string, (state: State) => void>();
  browser.on('Browser.downloadProgress', ({ guid, state }) => {
    if (state !== 'inProgress') endings.get(guid)?.(state);
  });
  browser.on('Browser.downloadWillBegin', ({ guid, suggestedFilename }) => {
    const ended = new Promise<State>((resolve) => endings.set(guid, resolve));
    keep(guid, suggestedFilename, ended)
      .catch(async (error: unknown) => {
        const message = `"${suggestedFilename}" could not be saved.`;
        onError(message, error);
        const detail = error instanceof Error ? error.message : String(error);
        await dialogs.message({ type: 'error', message, detail, buttons: ['Close'] });
      })
      .finally(() => endings.delete(guid));
  });

  async function keep(guid: string, name: string, ended: Promise<State>) {
    const received = join(folder, guid);
    // The page chose the name.
    const path = await dialogs.save({ defaultPath: join(homedir(), 'Downloads', basename(name)) });
    if (path === undefined) await browser.send('Browser.cancelDownload', { guid }).catch(() => {});
    const state = await ended;
    if (path !== undefined && state === 'completed') await move(received, path);
    else await rm(received, { force: true });
  }

  await mkdir(folder, { recursive: true });
  await browser.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: folder,
    eventsEnabled: true,
  });
}

/** Also from one disk to another. */
async function move(from: string, to: string) {
  await rename(from, to).catch(async () => {
    await copyFile(from, to);
    await rm(from);
  });
}
