import { type ChildProcess, spawn } from 'node:child_process';
import { constants, existsSync, openSync } from 'node:fs';
import { Socket } from 'node:net';
import type { Writable } from 'node:stream';

const shell = existsSync('/bin/bash') ? '/bin/bash' : '/bin/sh';

const LOOK_MS = 100;

type Environment = Record<string, string>;

type StartedCommand = {
  child: ChildProcess;
  /** All that the command and its programs print, in its order. */
  printed: Socket;
  /** Ends the command with its programs. */
  end: () => void;
  /** What the command has left in the background goes on from then on, also without the agent. Nobody hears of it any more. */
  release: () => void;
};

export async function startCommand(command: string, cwd: string, env: Environment): Promise<StartedCommand> {
  const { watcher, pipe } = await startWatcher(env);
  // In this order none of them waits for another.
  const reader = openSync(pipe, constants.O_RDONLY | constants.O_NONBLOCK);
  const writers = [openSync(pipe, constants.O_WRONLY), openSync(pipe, constants.O_WRONLY)];
  const printed = new Socket({ fd: reader, writable: false });
  const outputs = writers.map((fd) => new Socket({ fd, readable: false }));
  const letAllWait = () => outputs.forEach(letWait);
  const lookAgain = setInterval(letAllWait, LOOK_MS);
  const closeOutputs = () => {
    clearInterval(lookAgain);
    outputs.forEach((output) => output.destroy());
  };
  printed.on('data', letAllWait);
  try {
    // A session of its own, so that everything the command started can be ended with it.
    const child = spawn(shell, ['-c', command], { cwd, env, detached: true, stdio: ['ignore', ...writers] });
    child.once('exit', closeOutputs).once('error', closeOutputs);
    if (child.pid === undefined) watcher.end();
    else watcher.write(`${child.pid}\n`);
    return {
      child,
      printed,
      end: () => watcher.end(),
      release: () => {
        printed.destroy();
        watcher.end('released\n');
      },
    };
  } catch (error) {
    printed.destroy();
    closeOutputs();
    watcher.end();
    throw error;
  }
}

/**
 * Where Node.js or ssh prints, such as a server or a tunnel in the background, a full pipe refuses what all others print
 * there, too, and most of them fail. So they wait again as soon as it has printed something, or has been silent for a moment.
 */
function letWait(output: Socket): void {
  const { _handle: handle } = output as unknown as { _handle: { setBlocking: (waits: boolean) => void } | null };
  handle?.setBlocking(true);
}

/** Ends all groups of the session, as programs such as `timeout` make one of their own. */
const WATCHER = `
exec 4<&0 <&3 3<&-
echo $$
exec >/dev/null
read -r session || exit
end() {
  kill -s $1 -- -$session
  ended=" $session "
  for process in /proc/[0-9]*/stat; do
    read -r line <$process || continue
    set -- $1 \${line##*) }
    [ "$5" = $session ] || continue
    case $ended in *" $4 "*) continue ;; esac
    kill -s $1 -- -$4
    ended="$ended$4 "
  done
}
read -r released || { end TERM; sleep 2; end KILL; }
exec cat <&4`;

/**
 * Watches over a command's session from outside the agent: the session ends when the watcher's input does, as that closes
 * also when the agent dies. Once it has read a line after the session's number, what the command left in the background goes
 * on. From then on the watcher reads what is printed there, as a program may fail without a reader.
 *
 * It also brings the pipe for that. Node.js itself would give the command sockets, which no program can open by a name such
 * as `/dev/stderr`. And to one that lies in a folder, programs that may only use certain files, such as those of snaps, print
 * nothing.
 */
async function startWatcher({ PATH }: Environment): Promise<{ watcher: Writable; pipe: string }> {
  const watcher = spawn('/bin/sh', ['-c', 'exec 3<&0; : | /bin/sh -c "$0"', WATCHER], {
    env: { PATH },
    detached: true,
    stdio: ['pipe', 'pipe', 'ignore'],
  });
  watcher.unref();
  // What comes first counts.
  watcher.stdin.on('error', () => {});
  const pid = await new Promise<string>((known, failed) => {
    watcher.once('error', failed);
    watcher.once('exit', () => failed(new Error('No shell could be started.')));
    watcher.stdout.once('data', (line) => known(String(line).trim()));
  });
  watcher.stdout.destroy();
  return { watcher: watcher.stdin, pipe: `/proc/${pid}/fd/4` };
}
