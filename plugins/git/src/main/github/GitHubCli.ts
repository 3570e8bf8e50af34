import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import {
  createGitClient,
  type GitClient,
  GitExecError,
  mergeGitEnvironment,
  runProgram,
  toText,
} from '@vorn/git-client';
import { anySignal } from '@vorn/kernel';
import type { GitHubCliStatus } from '../../contracts';

const LIMIT_MS = 20_000;
/** Asks nobody, and writes for a program, also where the person wants colours everywhere. */
const ENVIRONMENT = { GH_PROMPT_DISABLED: '1', CLICOLOR_FORCE: undefined, GH_FORCE_TTY: undefined };
/** How long an answer about the tool holds: one that it cannot be used may change any moment. */
const READY_MS = 300_000;
const NOT_READY_MS = 30_000;

/** How a run ended. One that timed out or could not be started has no exit code. */
export interface GitHubRun {
  exitCode: number | null;
  stdout: string;
  stderr: string;
  /** `ENOENT`: the tool is not installed. */
  code?: string;
  timedOut: boolean;
}

interface RunOptions {
  cwd?: string;
  timeoutMs?: number;
  env?: Record<string, string>;
  signal?: AbortSignal;
}

interface GitHubCliOptions {
  environmentReady?: () => Promise<unknown>;
  /** Says how the tool may use git in a repository. */
  client?: Pick<GitClient, 'guardedEnvironment'>;
  now?: () => number;
}

/** GitHub's own command-line tool, which holds the person's sign-in. All that asks GitHub goes through here. */
export class GitHubCli {
  readonly #environmentReady: () => Promise<unknown>;
  readonly #client: Pick<GitClient, 'guardedEnvironment'>;
  readonly #now: () => number;
  #known: { status: GitHubCliStatus; until: number } | undefined;
  #probe: Promise<GitHubCliStatus> | undefined;

  constructor({
    environmentReady = async () => {},
    client = createGitClient(),
    now = Date.now,
  }: GitHubCliOptions = {}) {
    this.#environmentReady = environmentReady;
    this.#client = client;
    this.#now = now;
  }

  /** Never fails: the answer tells how the run ended. */
  async run(args: readonly string[], options: RunOptions = {}): Promise<GitHubRun> {
    await this.#environmentReady();
    const { cwd = homedir(), timeoutMs = LIMIT_MS, env } = options;
    const timeout = AbortSignal.timeout(timeoutMs);
    try {
      const guard = options.cwd === undefined ? {} : await this.#client.guardedEnvironment(cwd);
      const { exitCode, stdout, stderr } = await runProgram('gh', args, cwd, {
        env: mergeGitEnvironment(ENVIRONMENT, { ...guard, ...env }),
        signal: anySignal(timeout, options.signal),
      });
      return { exitCode, stdout: toText(stdout), stderr: toText(stderr), timedOut: false };
    } catch (error) {
      const { code, stderr = '' } = error instanceof GitExecError ? error : {};
      // A folder that is gone reads like a tool that is not installed.
      const isMissing = code === 'ENOENT' && existsSync(cwd);
      return {
        exitCode: null,
        stdout: '',
        stderr: toText(stderr),
        timedOut: timeout.aborted,
        ...(isMissing && { code }),
      };
    }
  }

  /** Whether the tool can be used. Those who ask meanwhile share one look; `force` looks anew. */
  status(force = false): Promise<GitHubCliStatus> {
    if (!force && this.#known && this.#known.until > this.#now()) return Promise.resolve(this.#known.status);
    if (!force && this.#probe) return this.#probe;
    const probe = this.#look().then((status) => {
      this.#known = { status, until: this.#now() + (status === 'ready' ? READY_MS : NOT_READY_MS) };
      return status;
    });
    this.#probe = probe;
    void probe.finally(() => {
      if (this.#probe === probe) this.#probe = undefined;
    });
    return probe;
  }

  async #look(): Promise<GitHubCliStatus> {
    const signIn = await this.run(['auth', 'status']);
    if (signIn.exitCode === 0) return 'ready';
    if (signIn.code === 'ENOENT') return 'missing';
    if (signIn.timedOut) return 'timeout';
    // The tool speaks of a failed sign-in also when there is no network. A small request tells the two apart.
    const request = await this.run(['api', 'rate_limit', '--silent']);
    if (request.exitCode === 0) return 'ready';
    if (request.timedOut) return 'timeout';
    return /HTTP 401|gh auth login/i.test(request.stderr) ? 'unauthenticated' : 'error';
  }
}
