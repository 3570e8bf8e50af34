// `npm run updates`: serves what `npm run release` made, and starts what `npm run package` made, which finds it there.
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { loadBuilt, root, stop } from './lib.mjs';
import { restoreEnvironment, whenNpmEnds } from './npm.mjs';
import { setUp } from './setup.mjs';

const [executable, folder] = [join(root, 'dist/vorn-zudovuz/vorn-zudovuz'), join(root, 'dist/feed')];
if (!existsSync(executable)) stop('There is no packaged program yet: npm run package');
if (!existsSync(folder)) stop('There is no next version yet: npm run release 0.2.0 "What is new in it"');
restoreEnvironment();
setUp();
const { startUpdateFeed } = await loadBuilt('updates/startUpdateFeed.js');
const { url, environment, close } = await startUpdateFeed({ folder });
process.on('exit', close);
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit());
console.log(`Updates are at ${url}, until Ctrl+C. The program looks for them after 15 seconds.`);
// Its next version is a process of its own, and goes on without this one.
const program = spawn(executable, process.argv.slice(2), { stdio: 'inherit', env: { ...process.env, ...environment } });
whenNpmEnds(() => {
  program.kill();
  process.exit();
});
