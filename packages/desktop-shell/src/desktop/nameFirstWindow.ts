import { spawn } from 'node:child_process';

/** The browser's first window is there long before. */
const WATCH_MS = 20_000;

// `xev` tells of a window when it is made, and the display shows it only later: by then it has its name. Whichever comes
// first ends the whole group: the name is there, there is nothing to watch, or the input ends.
const SCRIPT = `
{
  xev -root -event substructure | while read -r event _ _ window place; do
    case "$event $place" in
      # Each program has a few that nobody sees.
      *'width 1, '* | *'width 10, '*) continue ;;
      parent*) ;;
      *) continue ;;
    esac
    window=\${window%,}
    xprop -id "$window" -spy _NET_WM_NAME | while read -r name; do
      case $name in
        *\\""$1"_*) xprop -id "$window" -f _NET_WM_NAME 8u -set _NET_WM_NAME "$2"; kill 0 ;;
      esac
    done &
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
