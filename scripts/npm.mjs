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
  const own = readEnvironmentOfNpm() ?? withoutNpm(process.env);
  for (const name of Object.keys(process.env)) delete process.env[name];
  Object.assign(process.env, own);
}

/** What npm tells each script that it runs. Its other settings may be the person's: a registry, or a proxy. */
const OF_NPM =
  /^(?:COLOR|INIT_CWD|NODE|npm_(?:command|execpath|node_execpath|(?:lifecycle|package)_.*|config_(?:allow_scripts|audit|cache|fund|global_prefix|globalconfig|init_module|local_prefix|node_gyp|noproxy|npm_version|omit_lockfile_registry_resolved|prefix|user_agent|userconfig)))$/;

/** Comes close to the person's own variables, where nobody tells them. */
export function withoutNpm({ PATH = '', EDITOR = '', ...others }) {
  const own = Object.entries(others).filter(([name]) => !OF_NPM.test(name));
  return {
    ...Object.fromEntries(own),
    PATH: PATH.replace(/^.*\/node-gyp-bin:/, ''),
    // Whoever has chosen none gets this one from npm.
    ...(EDITOR && EDITOR !== 'vi' && { EDITOR }),
  };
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
