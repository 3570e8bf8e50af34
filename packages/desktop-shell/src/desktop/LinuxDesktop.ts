import { spawn } from 'node:child_process';
import { access } from 'node:fs/promises';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Desktop } from '../DesktopShell';
import { busText, callBus, runTool } from './runTool';
import { registerSchemeHandler, type ApplicationIdentity } from './schemeHandler';

/** How long a failing hand-off takes at most. A program that runs longer has taken the link. */
const OPEN_LIMIT_MS = 3000;

export class LinuxDesktop implements Desktop {
  constructor(
    private readonly application: ApplicationIdentity,
    /** The host of the pages that windows show. */
    private readonly host: string,
  ) {}

  openLink(url: string): Promise<void> {
    return open(url);
  }

  async showInFileManager(path: string): Promise<void> {
    await access(path);
    const uris = `[${busText(pathToFileURL(path).href)}]`;
    const service = 'org.freedesktop.FileManager1';
    // Not every file manager can point at a file; its folder is the next best thing.
    await callBus(service, '/org/freedesktop/FileManager1', 'ShowItems', uris, busText('')).catch(() =>
      open(dirname(path)),
    );
  }

  async moveToTrash(path: string): Promise<void> {
    await runTool('gio', ['trash', '--', path]);
  }

  registerSchemeHandler(scheme: string): Promise<void> {
    return registerSchemeHandler(this.application, scheme, this.host);
  }
}

/** `xdg-open` sometimes stays until the program that it started ends. */
function open(target: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const opener = spawn('xdg-open', [target], { detached: true, stdio: 'ignore' });
    const limit = setTimeout(resolve, OPEN_LIMIT_MS);
    opener.on('error', reject);
    opener.on('exit', (code) => {
      clearTimeout(limit);
      if (code === 0) resolve();
      else reject(new Error(`Nothing on this system opens "${target}".`));
    });
    opener.unref();
  });
}
