import { existsSync, readFileSync } from 'node:fs';

/** npm starts a script through a shell, which goes on when npm is killed. Only Linux tells who started that. */
function findStarters() {
  const { ppid } = process;
  const file = `/proc/${ppid}/stat`;
  const [, name, parent] = (existsSync(file) && /\((.*)\) \S (\d+)/.exec(readFileSync(file, 'utf8'))) || [];
  return name === 'sh' ? `${ppid} ${parent}` : `${ppid}`;
}

// Read at once: npm may end while the script still builds.
const starters = findStarters();
const { npm_lifecycle_event: event } = process.env;

/** Who ends npm ends only npm: this learns of that. */
export function whenNpmEnds(end) {
  if (event !== undefined) setInterval(() => findStarters() === starters || end(), 1000).unref();
}

/**
 * Gives back the person's own variables, which their programs inherit. npm has put others over them, such as an editor and
 * folders of programs in the PATH, and only npm itself still has them as they were.
 */
export function restoreEnvironment() {
  if (event === undefined) return;
  const own = readEnvironmentOfNpm();
  if (!own) return;
  for (const name of Object.keys(process.env)) delete process.env[name];
  Object.assign(process.env, own);
}

function readEnvironmentOfNpm() {
  const read = (pid, file) => readFileSync(`/proc/${pid}/${file}`, 'utf8');
  let pid = 'self';
  let found;
  try {
    do {
      [, pid] = /\) \S (\d+)/.exec(read(pid, 'stat')) ?? [];
      const entries = read(pid, 'environ').matchAll(/([^=\0]+)=([^\0]*)/g);
      found = Object.fromEntries([...entries].map(([, name, value]) => [name, value]));
    } while (found.npm_lifecycle_event === event);
    return found;
  } catch {
    // Only Linux tells it, and not everywhere.
    return undefined;
  }
}
