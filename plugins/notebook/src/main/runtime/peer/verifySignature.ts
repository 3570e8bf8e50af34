import { spawn } from 'node:child_process';

/** Who signs the runtime for macOS. Nothing here is signed, so nobody is trusted by a signature. */
const TEAMS: readonly string[] = [];

const requirement = () =>
  `=anchor apple generic and identifier "runtimed" and (${TEAMS.map(
    (team) => `certificate leaf[subject.OU] = "${team}"`,
  ).join(' or ')})`;

/** Whether the maker of the runtime signed this program; only macOS can tell. */
export async function verifySignature(path: string): Promise<boolean> {
  if (process.platform !== 'darwin' || TEAMS.length === 0) return false;
  return new Promise((resolve) => {
    const codesign = spawn('/usr/bin/codesign', ['--verify', '--strict', `-R${requirement()}`, path], {
      stdio: 'ignore',
    });
    codesign.on('error', () => resolve(false));
    codesign.on('exit', (code) => resolve(code === 0));
  });
}
