// The folder of a packaged program: its versions lie beside each other, and `current` names the one that runs.
import { lstatSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';

export const STARTER_NAME = 'vorn-zudovuz';
/** The starter's name until there is something to start. By it a folder is known that was left half made. */
export const UNFINISHED_NAME = `${STARTER_NAME}.unfinished`;

// No update changes it, so it does next to nothing. In the program's own process: whoever started it can end it.
export const STARTER = `#!/usr/bin/env node
import('node:fs').then(({ readFileSync, realpathSync }) => {
  const folder = realpathSync(process.argv[1]).replace(/[^/]*$/, '');
  return import(\`\${folder}versions/\${readFileSync(\`\${folder}current\`, 'utf8').trim()}/main/main.js\`);
});
`;

/** What `npm run package` and the updates of the program put there. */
const OWN_NAMES = [STARTER_NAME, UNFINISHED_NAME, 'versions', 'current', 'next', 'failed'];

/** What a new program takes the place of in a folder; undefined where the folder is not for a program. */
export function findEarlierProgram(folder) {
  const found = statSync(folder, { throwIfNoEntry: false });
  if (!found) return [];
  if (!found.isDirectory()) return undefined;
  const names = readdirSync(folder);
  const isProgram = [STARTER_NAME, UNFINISHED_NAME].some((name) => isStarter(join(folder, name)));
  if (names.length > 0 && !isProgram) return undefined;
  return names.filter((name) => OWN_NAMES.includes(name)).map((name) => join(folder, name));
}

/** That of an older program may differ after its first lines. A link to one is a person's, in a folder of commands. */
function isStarter(file) {
  const [beginning] = STARTER.split('=>');
  return (
    Boolean(lstatSync(file, { throwIfNoEntry: false })?.isFile()) && readFileSync(file, 'utf8').startsWith(beginning)
  );
}
