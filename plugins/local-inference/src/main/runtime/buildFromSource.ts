import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { LlamaRuntimeSource } from '../../contracts';

const run = promisify(execFile);

/** Builds llama.cpp with the script of a development checkout. Its last line is the program, or what is missing. */
export const buildFromSource = (script: string): LlamaRuntimeSource => ({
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
