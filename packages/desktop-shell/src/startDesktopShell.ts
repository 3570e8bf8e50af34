import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { BridgeServer } from './bridge/BridgeServer';
import { BrowserProcess } from './browser/BrowserProcess';
import type { DesktopShell } from './DesktopShell';
import { LoopbackServer } from './server/LoopbackServer';
import { Shell, type ShellOptions } from './Shell';

/**
 * Starts the browser process and answers at once, so that the rest of the program can load while it comes up. Everything
 * that needs the browser waits for it by itself.
 */
export async function startDesktopShell(options: ShellOptions): Promise<DesktopShell> {
  const { host, dataFolder, background = '#ffffff' } = options;
  const headless = options.headless ?? !(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
  const profile = join(dataFolder, 'chromium');
  mkdirSync(profile, { recursive: true, mode: 0o700 });

  const server = new LoopbackServer(options.onError);
  const bridge = new BridgeServer();
  server.onUpgrade(host, (...upgrade) => bridge.upgrade(...upgrade));
  const port = await server.listen();
  const origin = `http://${host}`;
  const emptyPage = `${origin}/-shell/empty`;
  server.ownPages.set(emptyPage, `<!doctype html><title></title><body style="background:${background}">`);

  const browser = await BrowserProcess.start({
    program: options.browserProgram ?? process.env.CHROMIUM_PATH ?? 'chromium',
    firstPage: emptyPage,
    extra: options.browserFlags ?? [],
    profile,
    headless,
    port,
  });
  return new Shell(options, { server, bridge, browser, headless, origin, emptyPage });
}
