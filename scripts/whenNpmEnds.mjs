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

/** Who ends npm ends only npm: this learns of that. */
export function whenNpmEnds(end) {
  if (process.env.npm_lifecycle_event) setInterval(() => findStarters() === starters || end(), 1000).unref();
}
