import { BridgeServer } from './bridge/BridgeServer';
import type { DesktopShell } from './DesktopShell';
import type { LaunchedBrowser } from './launchBrowser';
import { LoopbackServer } from './server/LoopbackServer';
import { ChromiumShell, type ShellOptions } from './ChromiumShell';

/** Answers at once, also while the browser still comes up. Everything that needs the browser waits for it by itself. */
export function startDesktopShell(browser: LaunchedBrowser, options: ShellOptions): DesktopShell {
  const server = new LoopbackServer(browser.port, browser.options.host);
  const bridge = new BridgeServer();
  server.onError = options.onError;
  server.onUpgrade((...upgrade) => bridge.upgrade(...upgrade));
  const background = options.background ?? '#ffffff';
  const head = `<title>${options.application.name}</title><meta name="color-scheme" content="light dark">`;
  server.ownPages.set(browser.emptyPage, `<!doctype html>${head}<body style="background:${background}">`);
  return new ChromiumShell(browser, server, bridge, options);
}
