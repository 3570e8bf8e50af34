/*
 * Lists all processes with ps and kills those whose command line shows a llama-server with the
 * given preset path. If ps fails, the list counts as empty, and a failed kill is only logged.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { Logger } from '@vorn/kernel';
import { signalGroup } from './processes';

const run = promisify(execFile);
const LONGEST_LIST_BYTES = 64 * 2 ** 20;

/** Ends the servers that an earlier run of the program left behind: those that work with the same preset file. */
export async function reclaimStaleRouters(presetPath: string, logger: Pick<Logger, 'warn'>): Promise<void> {
  if (process.platform === 'win32') return;
  const listing = run('ps', ['-A', '-ww', '-o', 'pid=,args='], { maxBuffer: LONGEST_LIST_BYTES });
  const { stdout } = await listing.catch(() => ({ stdout: '' }));
  for (const line of stdout.split('\n')) {
    // The space after the path keeps out longer paths that merely begin with it, so another
    // argument must follow the preset on the command line.
    const isRouter = line.includes('llama-server --host ') && line.includes(` --models-preset ${presetPath} `);
    const pid = Number.parseInt(line, 10);
    if (!isRouter || pid === process.pid) continue;
    logger.warn(`Stopping leftover llama-server (pid ${pid}).`);
    try {
      signalGroup(pid, 'SIGKILL');
    } catch {
      logger.warn(`Could not stop leftover llama-server (pid ${pid}).`);
    }
  }
}
