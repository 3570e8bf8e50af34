// `npm run release <version> [what is new]`: adds what this checkout holds, as that version, to the feed in `dist/feed`.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { root, stop } from './lib.mjs';
import { setUp } from './setup.mjs';

const [version, notes = ''] = process.argv.slice(2);
if (!/^\d+\.\d+\.\d+(-[\dA-Za-z.-]+)?$/.test(version ?? '')) {
  stop('Name the version, and what is new in it in Markdown: npm run release 0.2.0 "Sessions can be pinned."');
}
setUp();
const { addToFeed } = await import('./packaging/updateFeed.mjs');
const { writeVersion } = await import('./packaging/writeVersion.mjs');
const versionFolder = mkdtempSync(join(tmpdir(), 'vorn-release-'));
try {
  await writeVersion(versionFolder, version);
  console.log(`Released as ${addToFeed(join(root, 'dist/feed'), { version, versionFolder, notes })}.`);
} finally {
  rmSync(versionFolder, { recursive: true, force: true });
}
