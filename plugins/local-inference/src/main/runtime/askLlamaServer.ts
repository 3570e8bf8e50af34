import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

const run = promisify(execFile);
/** A program that is read from a slow disk for the first time. Without the list, unknown flags would end every start. */
const HELP_TIMEOUT_MS = 60_000;
const OPTIONS = { timeout: 5000, windowsHide: true, maxBuffer: 16 * 2 ** 20 };

/** The first line that the program says of its version. */
export async function queryVersion(executable: string): Promise<string> {
  const { stdout, stderr } = await run(executable, ['--version'], OPTIONS);
  const lines = (stderr.trim() || stdout).split('\n').map((line) => line.trim());
  return lines.find((line) => line !== '') ?? 'unknown';
}

/** The names of all flags that the program knows, as its help lists them: `-c,    --ctx-size N    size of …`. */
export async function queryFlagNames(executable: string): Promise<ReadonlySet<string>> {
  const { stdout, stderr } = await run(executable, ['--help'], { ...OPTIONS, timeout: HELP_TIMEOUT_MS });
  const entries = `${stdout}\n${stderr}`.match(/^--?[a-z].*$/gim) ?? [];
  return new Set(
    entries.flatMap((entry) => {
      const [, names = ''] = /^((?:--?[\w-]+(?:,\s*)?)+)/.exec(entry) ?? [];
      return names.split(',').flatMap((name) => name.trim().replace(/^--?/, '') || []);
    }),
  );
}
