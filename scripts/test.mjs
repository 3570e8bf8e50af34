// `npm test [word]`: sets up what is missing, then checks types, lint, format, imports, and runs the tests.
// With a word, only the tests whose path contains it.
import { checkImports } from './check-imports.mjs';
import { findOnPath, run, stop } from './lib.mjs';
import { findGitHubTool, installWithSystem, setUp } from './setup.mjs';

const startedAt = Date.now();
const words = process.argv.slice(2);
setUp();
findGitHubTool();
run(process.execPath, ['scripts/setUpPython.mjs']);
// Without these the tests that need a display are skipped.
if (!['Xvfb', 'openbox', 'xdotool', 'xev', 'xprop'].every(findOnPath)) {
  installWithSystem('a display for tests', '--no-install-recommends', 'xvfb', 'openbox', 'xdotool', 'x11-utils');
}

if (words.length === 0) {
  const checks = [
    ...['everywhere', 'main', 'window', 'tests', 'scripts'].map((environment) => ({
      name: `Types (${environment})`,
      args: ['tsc', '-p', `tsconfig.${environment}.json`],
    })),
    { name: 'Lint', args: ['oxlint', '--type-aware', '--quiet'] },
    { name: 'What nothing uses', args: ['knip', '--no-progress', '--no-config-hints'] },
    { name: 'Format (npx oxfmt repairs it)', args: ['oxfmt', '--check'] },
  ];
  const failed = checks.filter(({ name, args }) => {
    console.log(`${name}…`);
    return run('npx', args) !== 0;
  });
  const faults = checkImports();
  for (const fault of faults) console.error(fault);
  if (failed.length > 0 || faults.length > 0) {
    stop(`Failed: ${[...failed.map(({ name }) => name), ...(faults.length > 0 ? ['Imports'] : [])].join(', ')}.`);
  }
}

const environment = {
  ...process.env,
  // Whatever stands there outside: React's production build has no `act` to wait with.
  NODE_ENV: 'test',
  VORN_TESTS_SINCE: `${startedAt}`,
};
process.exit(run('npx', ['vitest', 'run', ...words], { env: environment }));
