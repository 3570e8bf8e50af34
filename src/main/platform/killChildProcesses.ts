import { readdirSync, readFileSync } from 'node:fs';

/** The second field is the name, which may hold anything; the fourth is the parent. */
const parentOf = (stat: string) => Number(stat.slice(stat.lastIndexOf(')') + 2).split(' ')[1]);

/**
 * Kills what this process has started and what still runs, each with its group. The browser is spared: it ends by
 * itself and writes what it has to. It is known by the data folder that it works with.
 */
export function killChildProcesses(browserDataFolder: string): void {
  if (process.platform !== 'linux') return;
  for (const pid of readdirSync('/proc').map(Number).filter(Number.isInteger)) {
    try {
      if (parentOf(readFileSync(`/proc/${pid}/stat`, 'utf8')) !== process.pid) continue;
      if (readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes(`--user-data-dir=${browserDataFolder}`)) continue;
      killGroup(pid);
    } catch {
      // It has ended in the meantime.
    }
  }
}

function killGroup(pid: number): void {
  try {
    process.kill(-pid, 'SIGKILL');
  } catch {
    // It leads no group of its own.
    process.kill(pid, 'SIGKILL');
  }
}
