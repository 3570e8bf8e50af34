import { type ChildProcess, spawn } from 'node:child_process';
import { constants } from 'node:buffer';
import { basename } from 'node:path';
import { mergeGitEnvironment, type GitEnvironment } from './environment';
import {
  GitError,
  GitExecError,
  gitErrorNumber,
  type GitOutput,
  type GitResult,
  isMaxBufferError,
  MAX_BUFFER_CODE,
  toText,
} from './errors';
import { describeGitError, type GitErrorKind, parseGitError } from './failures';

export interface GitExecOptions {
  /** Read by the client only; the default is the client's own folder. */
  cwd?: string;
  successExitCodes?: ReadonlySet<number>;
  /** Recognised failures that are answered as results instead of thrown. */
  expectedErrors?: ReadonlySet<GitErrorKind>;
  env?: GitEnvironment;
  /**
   * A person has started it, so it works as at a terminal: with the hooks, filters and programs that the repository's
   * own configuration names. Nothing else runs those.
   */
  byPerson?: boolean;
  encoding?: 'utf8' | 'buffer';
  /** The most bytes that each output stream may hold. */
  maxBuffer?: number;
  stdin?: string | Uint8Array;
  stdinEncoding?: BufferEncoding;
  processCallback?: (process: ChildProcess) => void;
  signal?: AbortSignal;
  /** When it is stopped, as by the signal. With a limit it also ends with this process. */
  limitMs?: number;
  killSignal?: NodeJS.Signals;
}

export interface ResolvedGit {
  gitLocation: string;
  env: GitEnvironment;
}

export interface GitLogger {
  error(text: string): void;
}

/**
 * What a hook has left running may hold the output open for hours. By then all that was written before the end has been
 * read, also on a busy machine: each look comes after one at the output.
 */
const LOOKS_AFTER_END = 10;
const TAIL_LENGTH = 262_144;
const LOGGED_LENGTH = 1024;

const MISSING =
  "ENOENT: Git failed to execute. This typically means that the path provided doesn't exist or that the git executable could not be found at the resolved path. Verify that the working directory exists, and that git is installed or an explicit gitPath was passed to createGitClient().";

interface RunOutput {
  stdout: GitOutput;
  stderr: GitOutput;
  exitCode: number;
}

/** The text without the names and passwords that addresses in it carry. */
export const withoutCredentials = (text: string): string => text.replace(/(?<=:\/\/)[^\s/@]+@/g, '');

/** Git may wait for ever for a file that is none, and after the end of this process nobody would stop it. */
const stops = new Set<() => void>();
process.once('exit', () => stops.forEach((stop) => stop()));

/** Runs git once. Any exit code is an answer; only a run that did not come to its end is an error. */
export function execGit(
  args: readonly string[],
  cwd: string,
  git: ResolvedGit,
  options: GitExecOptions = {},
): Promise<RunOutput> {
  // A file monitor that git would start here would outlive the command and hold its output open.
  const ownArgs = ['-c', 'core.fsmonitor=false', ...args];
  return runProgram(git.gitLocation, ownArgs, cwd, { ...options, env: mergeGitEnvironment(git.env, options.env) });
}

/** The same for a program that works beside git, such as GitHub's. */
export function runProgram(
  program: string,
  args: readonly string[],
  cwd: string,
  options: Omit<GitExecOptions, 'env'> & { env: Record<string, string> },
): Promise<RunOutput> {
  const { encoding = 'utf8', maxBuffer = Infinity, stdin, stdinEncoding = 'utf8' } = options;
  const { signal, limitMs, killSignal } = options;
  return new Promise((resolve, reject) => {
    const child = spawn(program, [...args], {
      cwd,
      env: options.env,
      // In a session of its own it has no terminal, so ssh fails where it would wait for a password.
      detached: process.platform !== 'win32',
      windowsHide: true,
    });
    const output = { stdout: [] as Buffer[], stderr: [] as Buffer[] };
    let failure: unknown;
    let isOver = false;

    const stop = (reason: unknown) => {
      failure ??= reason;
      killWithChildren(child, killSignal);
    };
    const onAbort = () => stop(Object.assign(new Error('The operation was aborted'), { code: 'ABORT_ERR' }));
    const limit = limitMs === undefined ? undefined : setTimeout(onAbort, limitMs);
    if (limit) stops.add(onAbort);
    const finish = (exitCode: number | null, exitSignal: NodeJS.Signals | null) => {
      isOver = true;
      clearTimeout(limit);
      stops.delete(onAbort);
      signal?.removeEventListener('abort', onAbort);
      const [stdout, stderr] = [output.stdout, output.stderr].map((chunks): GitOutput => {
        const bytes = Buffer.concat(chunks);
        return encoding === 'buffer' ? bytes : bytes.toString(encoding);
      }) as [GitOutput, GitOutput];
      if (failure === undefined && exitCode !== null) return resolve({ stdout, stderr, exitCode });
      const cause = Object.assign(
        failure instanceof Error ? failure : new Error(`${basename(program)} was ended by the signal ${exitSignal}.`),
        { killed: child.killed, ...(exitSignal && { signal: exitSignal }) },
      );
      const isMissing = (cause as NodeJS.ErrnoException).code === 'ENOENT';
      reject(new GitExecError(isMissing ? MISSING : cause.message, stdout, stderr, cause));
    };

    for (const name of ['stdout', 'stderr'] as const) {
      let length = 0;
      child[name].on('data', (chunk: Buffer) => {
        if (isOver) return;
        length += chunk.length;
        if (length <= maxBuffer) output[name].push(chunk);
        else stop(Object.assign(new RangeError(`${name} maxBuffer length exceeded`), { code: MAX_BUFFER_CODE }));
      });
    }
    ignoreClosedInput(child);
    child.on('error', (error) => {
      failure ??= error;
      // A program that could not be started never closes.
      if (child.pid === undefined) finish(null, null);
    });
    child.on('exit', (...ended) => {
      let looks = 0;
      const repeat = setInterval(() => {
        // What it was just starting when it was stopped has not heard of that, and would hold the output open.
        if (failure !== undefined && killWithChildren(child, killSignal)) return;
        if (++looks < LOOKS_AFTER_END) return;
        clearInterval(repeat);
        finish(...ended);
      }, 50);
      child.on('close', () => clearInterval(repeat));
    });
    child.on('close', finish);
    if (signal?.aborted) onAbort();
    else signal?.addEventListener('abort', onAbort, { once: true });

    if (typeof stdin === 'string') child.stdin.end(stdin, stdinEncoding);
    else child.stdin.end(stdin);
    options.processCallback?.(child);
  });
}

/** Answers whether there was anybody left of its group. */
function killWithChildren(child: ChildProcess, signal: NodeJS.Signals = 'SIGTERM'): boolean {
  if (child.pid === undefined) return false;
  child.kill(signal);
  if (process.platform === 'win32') return false;
  try {
    return process.kill(-child.pid, signal);
  } catch {
    return false;
  }
}

/** Git may end before it has read its input. That is no failure; anything else on that stream still is. */
function ignoreClosedInput({ stdin }: ChildProcess) {
  stdin?.on('error', (error: NodeJS.ErrnoException) => {
    if (['EPIPE', 'EOF', 'ECONNRESET'].includes(error.code ?? '')) return;
    if (stdin.listenerCount('error') === 1) throw error;
  });
}

/** Keeps the end of what a process prints, both streams in the order of arrival. */
function followOutput(child: ChildProcess): () => string {
  const chunks: string[] = [];
  let length = 0;
  const keep = (chunk: GitOutput) => {
    const text = toText(chunk);
    chunks.push(text);
    length += text.length;
    while (length > TAIL_LENGTH) {
      const [oldest = ''] = chunks;
      const surplus = length - TAIL_LENGTH;
      if (oldest.length <= surplus) chunks.shift();
      else chunks[0] = oldest.slice(surplus);
      length -= Math.min(oldest.length, surplus);
    }
  };
  child.stdout?.on('data', keep);
  child.stderr?.on('data', keep);
  return () => chunks.join('');
}

/** As a terminal shows it in the end: of a line that a progress wrote again and again, the last state. */
const withoutOverwritten = (output: string): string =>
  output
    .split('\n')
    .map((line) => line.slice(line.lastIndexOf('\r', line.length - 2) + 1))
    .join('\n');

export type OutputOf<Options extends GitExecOptions> = Options extends { encoding: 'buffer' } ? Buffer : string;

/**
 * Runs a git command and recognises its failure. `name` tells which operation had too much output. A command that was
 * refused ends as the refusal says, without being run.
 */
export async function runGit<Options extends GitExecOptions>(
  args: readonly string[],
  cwd: string,
  name: string,
  git: ResolvedGit,
  logger: GitLogger,
  options: Options = {} as Options,
  refusal?: RunOutput,
): Promise<GitResult<OutputOf<Options>>> {
  let tail = () => toText(refusal?.stderr ?? '');
  const run = () =>
    execGit(args, cwd, git, {
      maxBuffer: options.encoding === 'buffer' ? Infinity : constants.MAX_STRING_LENGTH,
      ...options,
      processCallback: (child) => {
        tail = followOutput(child);
        options.processCallback?.(child);
      },
    }).catch((error: unknown) => {
      if (!isMaxBufferError(error)) throw error;
      throw new GitExecError(`${error.message} for ${name}`, error.stdout, error.stderr, error.cause);
    });
  const { stdout, stderr, exitCode } = refusal ?? (await run());

  const succeeded = (options.successExitCodes ?? new Set([0])).has(exitCode);
  const errorText = toText(stderr);
  const gitError = succeeded ? null : (parseGitError(errorText) ?? parseGitError(toText(stdout)));
  const gitErrorDescription = gitError && describeGitError(gitError, errorText);
  const result = { stdout, stderr, exitCode, gitError, gitErrorDescription, path: cwd };
  if (succeeded || (gitError && options.expectedErrors?.has(gitError))) return result as GitResult<OutputOf<Options>>;

  const output = withoutOverwritten(tail());
  const command = withoutCredentials(`git ${args.join(' ')}`);
  const lines = [`\`${command}\` exited with an unexpected code: ${exitCode}.`];
  if (output) lines.push(withoutCredentials(output).slice(-LOGGED_LENGTH));
  if (gitError) lines.push(`(The error was parsed as ${gitErrorNumber(gitError)}: ${gitErrorDescription})`);
  logger.error(lines.join('\n'));
  throw new GitError(result, args, output);
}
