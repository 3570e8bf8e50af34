import { spawn } from 'node:child_process';

/** The browser's first window is there long before. */
const WATCH_MS = 20_000;

// Whichever comes first ends the whole group: the window has its name, there is nothing to watch, or the input ends.
const SCRIPT = `
{
  xprop -root -spy _NET_CLIENT_LIST | while read -r windows; do
    newest=\${windows##* }
    case $(xprop -id "$newest" _NET_WM_NAME) in
      *\\""$1"_*) xprop -id "$newest" -f _NET_WM_NAME 8u -set _NET_WM_NAME "$2"; kill 0 ;;
    esac
  done
  kill 0
} &
read -r _
kill 0`;

/**
 * Until a window's page has a title, Chromium makes one from the address: `app.localhost_/`. On an X display this puts
 * `title` in its place. A process of its own does it, as this one is busy while the program starts.
 */
export function nameFirstWindow(host: string, title: string): void {
  if (!process.env.DISPLAY) return;
  const watcher = spawn('sh', ['-c', SCRIPT, 'sh', host, title], {
    detached: true,
    stdio: ['pipe', 'ignore', 'ignore'],
  });
  watcher.on('error', () => {});
  watcher.unref();
  setTimeout(() => watcher.stdin.destroy(), WATCH_MS).unref();
}
