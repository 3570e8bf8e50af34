import { stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { GivenRecord } from '../records';

const VERSION = '0.4.0';

/** The llama.cpp server as a package, once `scripts/llama-server.mjs` has built it on this computer. */
export async function findLlamaServer(): Promise<GivenRecord[]> {
  const program = join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'vorn-zudovuz/llama-server');
  const file = await stat(program).catch(() => undefined);
  if (!file) return [];
  const about = { summary: 'Runs language models on this computer', home: 'https://github.com/ggml-org/llama.cpp' };
  return [{ name: 'llama.cpp', version: VERSION, depends: [], ...about, size: file.size, program }];
}
