/*
 * Starts a shell in a pseudo-terminal through node-pty and hands it back behind a small interface.
 * The shell and the folder are checked first, so a bad one rejects with a readable message. Output
 * is gathered by joinChunks before listeners get it, and what is left is flushed before an exit is
 * told.
 */
import { constants } from 'node:fs';
import { access } from 'node:fs/promises';
import type { Socket } from 'node:net';
import { release } from 'node:os';
import { delimiter, isAbsolute, join } from 'node:path';
import type { Disposer } from '@vorn/kernel';
import { isFolder } from '@vorn/kernel/files';
import { joinChunks } from './joinChunks';
import { prepareToKeepFromChildren } from './keepFromChildren';
import { writeAsTaken } from './writeAsTaken';

export interface SpawnOptions {
  shell: string;
  args: string[];
  cwd: string;
  cols: number;
  rows: number;
  env: Record<string, string>;
}

export interface PtyExit {
  exitCode: number;
  signal: number | null;
}

export interface PtyProcess {
  readonly pid: number;
  write(text: string): void;
  resize(cols: number, rows: number): void;
  /** Stops reading the program's output, so that it waits. */
  pause(): void;
  resume(): void;
  kill(signal?: string): void;
  onData(listener: (text: string) => void): Disposer;
  /** Called after the last output. */
  onExit(listener: (exit: PtyExit) => void): Disposer;
}

export interface PtyAdapter {
  spawn(options: SpawnOptions): Promise<PtyProcess>;
}

/** The first Windows whose own pseudo-console is older than the one that the library brings. */
const CONPTY_BUILD = 18_309;

export const ptyAdapter: PtyAdapter = {
  async spawn({ shell, args, cwd, cols, rows, env }) {
    const isWindows = process.platform === 'win32';
    // The library reports neither: it starts a process that prints the failure and ends.
    if (!isWindows && !(await findProgram(shell, env.PATH))) throw new Error(`The shell "${shell}" was not found.`);
    if (!(await isFolder(cwd))) throw new Error(`The folder "${cwd}" does not exist.`);

    // Both are awaited before the spawn. From there on nothing is awaited, so the descriptor is
    // handled and the output listener attached before other work can come between.
    const [library, keepFromChildren] = await Promise.all([import('@lydell/node-pty'), prepareToKeepFromChildren()]);
    const pty = library.spawn(shell, args, {
      name: isWindows ? 'xterm-color' : 'xterm-256color',
      cwd,
      cols,
      rows,
      env,
      ...(isWindows && { useConptyDll: windowsBuild() >= CONPTY_BUILD }),
    });
    // The library has them, but does not declare them. On Windows there is no descriptor.
    const { fd, _socket: socket } = pty as { fd?: number; _socket?: Socket };
    if (fd !== undefined) keepFromChildren(fd);
    // Without a descriptor the library's own write is used, bound because it is called apart from
    // its object. A missing socket counts as open.
    const write = fd === undefined ? pty.write.bind(pty) : writeAsTaken(fd, () => !socket?.destroyed);
    const output = joinChunks();
    pty.onData(output.push);
    return {
      pid: pty.pid,
      write,
      resize: (newCols, newRows) => pty.resize(newCols, newRows),
      pause: () => pty.pause(),
      resume: () => pty.resume(),
      kill: (signal) => pty.kill(signal),
      onData: output.listen,
      onExit(listener) {
        const { dispose } = pty.onExit(({ exitCode, signal }) => {
          // Text still held back must go out first, or listeners would get output after the exit.
          output.flush();
          listener({ exitCode, signal: signal ?? null });
        });
        return dispose;
      },
    };
  },
};

async function findProgram(name: string, path = ''): Promise<boolean> {
  // A name with a slash is taken as a path; a bare one is tried in each folder of PATH. For
  // example, "bash" with "/usr/bin:/bin" gives /usr/bin/bash and /bin/bash.
  const files = isAbsolute(name) || name.includes('/') ? [name] : path.split(delimiter).map((dir) => join(dir, name));
  const found = await Promise.all(
    files.map((file) =>
      access(file, constants.X_OK).then(
        () => true,
        () => false,
      ),
    ),
  );
  return found.includes(true);
}

function windowsBuild(): number {
  // The third part is the build: "10.0.18309" gives 18309, which just reaches CONPTY_BUILD.
  // Anything unreadable becomes 0 and stays below it.
  const build = release().split('.')[2] ?? '';
  return /^\d+$/.test(build) ? Number(build) : 0;
}
