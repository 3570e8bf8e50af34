import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

const LIMITS = { timeout: 1500, maxBuffer: 256 * 1024, encoding: 'utf8', windowsHide: true } as const;

const WINDOWS_SCRIPT =
  'Get-CimInstance Win32_Process -ErrorAction Stop | ForEach-Object { Write-Output "$($_.ProcessId)|$($_.ParentProcessId)|$($_.Name)" }';

const run = promisify(execFile);

/** The names of the programs that shells run just now, by the id of the shell: its first child. Never fails. */
export async function listForegroundProcesses(): Promise<ReadonlyMap<number, string | null>> {
  const names = new Map<number, string | null>();
  const isWindows = process.platform === 'win32';
  try {
    const { stdout } = isWindows
      ? await run('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', WINDOWS_SCRIPT], LIMITS)
      : await run('ps', ['-eo', 'pid=,ppid=,comm='], LIMITS);
    const row = isWindows ? /^\s*\d+\|(\d+)\|([^|]*)/ : /^\s*\d+\s+(\d+)\s+(.*)/;
    for (const line of stdout.split(/\r?\n/)) {
      const [, parent, command = ''] = row.exec(line) ?? [];
      if (!names.has(Number(parent))) names.set(Number(parent), processNameFromCommand(command, process.platform));
    }
  } catch {
    // Without a listing the terminals keep their plain names.
  }
  return names;
}

/**
 * The name of the program that has the terminal to itself, such as an editor, or that was stopped there with Ctrl+Z: null
 * while the shell waits for a command, whatever runs in its background. Never fails.
 */
export async function findProgramInFront(pid: number): Promise<string | null> {
  if (process.platform === 'win32') return (await listForegroundProcesses()).get(pid) ?? null;
  try {
    const { stdout } = await run('ps', ['-eo', 'pid=,pgid=,tpgid=,stat=,comm='], LIMITS);
    const processes = [...stdout.matchAll(/^\s*(\d+)\s+(\d+)\s+(-?\d+)\s+(\S+)\s+(.*)/gm)];
    const [, , ownGroup, groupInFront] = processes.find(([, id]) => Number(id) === pid) ?? [];
    // Each process names the group in front of its terminal.
    const inTerminal = processes.filter(([, , , inFront]) => inFront === groupInFront);
    const isWaiting = groupInFront === ownGroup;
    const program = inTerminal.find(([, , group, , state]) =>
      isWaiting ? state!.startsWith('T') : group === groupInFront,
    );
    return processNameFromCommand(program?.[5] ?? '', process.platform);
  } catch {
    return null;
  }
}

export function processNameFromCommand(command: string, platform: NodeJS.Platform): string | null {
  const bare = command.trim().replace(/^\[(.*)\]$|^\((.*)\)$/s, '$1$2');
  const word = bare.trim().split(/\s+/)[0] ?? '';
  const isWindows = platform === 'win32';
  const name = word.split(isWindows ? /[\\/]/ : '/').at(-1) ?? '';
  return (isWindows ? name.replace(/\.exe$/i, '') : name) || null;
}
