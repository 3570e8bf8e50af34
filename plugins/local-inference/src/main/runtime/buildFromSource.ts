import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { PluginSdk } from '@vorn/kernel';
import { llamaRuntimePoint, type LlamaRuntimeSource } from '../../contracts';

const run = promisify(execFile);

/** Builds llama.cpp with the script of a development checkout. Its last line is the program, or what is missing. */
const buildFromSource = (script: string): LlamaRuntimeSource => ({
  async resolveExecutable() {
    const lastLine = (text: string) => text.trim().split('\n').at(-1) ?? '';
    try {
      const { stdout } = await run(process.execPath, [script], { maxBuffer: 64 * 2 ** 20 });
      return lastLine(stdout);
    } catch (error) {
      const { stderr = '' } = error as { stderr?: string };
      throw new Error(lastLine(stderr) || 'llama.cpp could not be built.', { cause: error });
    }
  },
});

/** A program that `npm start` runs can build llama.cpp, when nothing else provides it. */
export function offerBuildFromSource({ extensions }: Pick<PluginSdk, 'extensions'>): void {
  const script = process.env.VORN_LLAMA_SERVER_SCRIPT;
  if (!script) return;
  extensions.add(llamaRuntimePoint, { id: 'source', title: 'its source', priority: -100 }, buildFromSource(script));
}
