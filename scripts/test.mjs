// `npm test [word]`: sets up what is missing, then checks types, lint, format, imports, and runs the tests.
// With a word, only the tests whose path contains it.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { checkImports } from './check-imports.mjs';
import { findOnPath, root, run, stop } from './lib.mjs';
import { findGitHubTool, installPackages, installWithSystem, setUp } from './setup.mjs';

const startedAt = Date.now();
const words = process.argv.slice(2);

/** Runs beside the others and the build. What it says comes as a whole. */
function startCheck(name, program, ...args) {
  const check = spawn(join(root, 'node_modules/.bin', program), args, { cwd: root, stdio: ['ignore', 'pipe', 'pipe'] });
  const output = [];
  for (const stream of [check.stdout, check.stderr]) stream.on('data', (chunk) => output.push(chunk));
  return { name, ended: once(check, 'close').then(([status]) => ({ status, output: Buffer.concat(output) })) };
}

installPackages();
const checks =
  words.length > 0
    ? []
    : [
        ...['tests', 'window', 'main', 'everywhere', 'scripts'].map((environment) =>
          startCheck(`Types (${environment})`, 'tsc', '-p', `tsconfig.${environment}.json`),
        ),
        startCheck('Lint', 'oxlint', '--type-aware', '--quiet'),
        startCheck('What nothing uses', 'knip', '--no-progress', '--no-config-hints'),
        startCheck('Format (npx oxfmt repairs it)', 'oxfmt', '--check'),
      ];
setUp();
findGitHubTool();
run(process.execPath, ['scripts/setUpPython.mjs']);
// Without these the tests that need a display are skipped.
if (!['Xvfb', 'openbox', 'xdotool', 'xev', 'xprop'].every(findOnPath)) {
  installWithSystem('a display for tests', '--no-install-recommends', 'xvfb', 'openbox', 'xdotool', 'x11-utils');
}

if (words.length === 0) {
  const failed = [];
  for (const { name, ended } of checks) {
    console.log(`${name}…`);
    const { status, output } = await ended;
    process.stdout.write(output);
    if (status !== 0) failed.push(name);
  }
  const faults = checkImports();
  for (const fault of faults) console.error(fault);
  if (faults.length > 0) failed.push('Imports');
  if (failed.length > 0) stop(`Failed: ${failed.join(', ')}.`);
}

const environment = {
  ...process.env,
  // Whatever stands there outside: React's production build has no `act` to wait with.
  NODE_ENV: 'test',
  VORN_TESTS_SINCE: `${startedAt}`,
};
process.exit(run('npx', ['vitest', 'run', ...words], { env: environment }));
