/*
 * Starts the flag service from the command line for one JSON file and prints the URL it listens
 * on.
 */
import { resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { startFlagService } from './startFlagService';

const { values } = parseArgs({
  options: { file: { type: 'string', default: 'flags.json' }, port: { type: 'string', default: '0' } },
});
const { url } = await startFlagService({ file: resolve(values.file), port: Number(values.port) });
console.log(`Feature flags on ${url}`);
