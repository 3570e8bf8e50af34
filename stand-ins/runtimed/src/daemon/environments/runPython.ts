import { spawn } from 'node:child_process';
import { dirname } from 'node:path';

/** Its message is the last line, which names the fault. */
export class PythonError extends Error {
  readonly output: string;

  constructor(output: string, code: number | null) {
    super(output.split('\n').at(-1) || `Python ended with code ${code}.`);
    this.output = output;
  }
}

interface PythonOptions {
  input?: string;
  environment?: NodeJS.ProcessEnv;
  /** Stops it as Ctrl+C does. */
  signal?: AbortSignal;
}

/** Runs Python with these arguments. Answers what it printed, or fails with what it said last. */
export function runPython(
  executable: string,
  args: string[],
  { input = '', environment = process.env, signal }: PythonOptions = {},
): Promise<string> {
  return new Promise((resolve, reject) => {
    const python = spawn(executable, args, {
      cwd: dirname(executable),
      env: environment,
      signal,
      killSignal: 'SIGINT',
    });
    let output = '';
    let errors = '';
    python.stdout.on('data', (chunk: Buffer) => (output += chunk.toString()));
    python.stderr.on('data', (chunk: Buffer) => (errors = (errors + chunk.toString()).slice(-10_000)));
    python.on('error', reject);
    python.on('close', (code) => {
      if (code === 0) resolve(output);
      else reject(new PythonError(errors.trim(), code));
    });
    // Python may end before it reads.
    python.stdin.on('error', () => {});
    python.stdin.end(input);
  });
}
