/*
 * Turns the outcomes of running git into errors that callers can tell apart. A `GitError` wraps
 * the result of a command that ran to its end, while a `GitExecError` keeps what is known about
 * one that did not. The helpers at the end let callers branch on a failure's kind or code instead
 * of its message.
 */
import { GIT_ERROR_KINDS, type GitErrorKind } from './failures';

export type GitOutput = string | Buffer;

/** What one git command answered. */
export interface GitResult<Output extends GitOutput = string> {
  stdout: Output;
  stderr: Output;
  exitCode: number;
  gitError: GitErrorKind | null;
  gitErrorDescription: string | null;
  /** The folder in which the command ran. */
  path: string;
}

export const toText = (value: GitOutput, encoding: BufferEncoding = 'utf8'): string =>
  typeof value === 'string' ? value : value.toString(encoding);

/** Git could not be run to its end: not started, stopped, or too much output. */
export class GitExecError extends Error {
  readonly stdout: GitOutput;
  readonly stderr: GitOutput;
  readonly code?: string;
  readonly signal?: string;
  readonly killed?: boolean;

  constructor(message: string, stdout: GitOutput, stderr: GitOutput, cause?: unknown) {
    super(message, { cause });
    this.stdout = stdout;
    this.stderr = stderr;
    // The cause may be anything, even absent, so each field is copied only when its type fits; a
    // numeric `code` or a null `signal` leaves the property undefined.
    const { code, signal, killed } = (cause ?? {}) as { code?: unknown; signal?: unknown; killed?: unknown };
    if (typeof code === 'string') this.code = code;
    if (typeof signal === 'string') this.signal = signal;
    if (typeof killed === 'boolean') this.killed = killed;
  }
}

/** Git ran and failed in a way that its caller did not expect. */
export class GitError extends Error {
  override readonly name = 'GitError';
  readonly result: GitResult<GitOutput>;
  readonly args: readonly string[];
  /** Whether the message is git's own output rather than a sentence of ours. */
  readonly isRawMessage: boolean;

  constructor(result: GitResult<GitOutput>, args: readonly string[], outputTail: string) {
    // Empty texts are skipped: with no tail and a stderr of `fatal: x`, `raw` is `fatal: x`. If
    // all three are empty and there is no description, the message names the exit code.
    const raw = [outputTail, toText(result.stderr), toText(result.stdout)].find((text) => text !== '');
    super(result.gitErrorDescription ?? raw ?? `Unknown error (exit code ${result.exitCode})`);
    this.result = result;
    this.args = args;
    this.isRawMessage = result.gitErrorDescription === null && raw !== undefined;
  }
}

export class GitNotDetectedError extends Error {
  override readonly name = 'GitNotDetectedError';

  constructor() {
    super('Git executable not found on PATH. Install git or pass gitPath to createGitClient().');
  }
}

export class UnsupportedGitVersionError extends Error {
  override readonly name = 'UnsupportedGitVersionError';

  constructor(
    readonly version: string,
    readonly minimumVersion: string,
  ) {
    super(`Git ${version} is not supported. Git ${minimumVersion} or newer is required.`);
  }
}

/**
 * Without a kind, every `GitError` passes. A failure that was not recognised has a null kind and
 * so matches no given kind.
 */
export function isGitError(error: unknown, kind?: GitErrorKind): error is GitError {
  return error instanceof GitError && (kind === undefined || error.result.gitError === kind);
}

export const MAX_BUFFER_CODE = 'ERR_CHILD_PROCESS_STDIO_MAXBUFFER';

export const isMaxBufferError = (error: unknown): error is GitExecError =>
  error instanceof GitExecError && error.code === MAX_BUFFER_CODE;

/**
 * Zero-based, so `BadConfigValue` gives 0.
 */
export const gitErrorNumber = (kind: GitErrorKind): number => GIT_ERROR_KINDS.indexOf(kind);
