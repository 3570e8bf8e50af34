/*
 * Registers one source of the llama-server program: a build script if the environment names one,
 * otherwise a search of the PATH. Either source gives a path or throws an error whose message
 * tells what is missing. The search also reads the help of the program it finds, because one that
 * does not know presets is refused.
 */
import { execFile } from 'node:child_process';
import { constants } from 'node:fs';
import { access } from 'node:fs/promises';
import { delimiter, resolve } from 'node:path';
import { promisify } from 'node:util';
import type { PluginSdk } from '@vorn/kernel';
import { llamaRuntimePoint, type LlamaRuntimeSource } from '../../contracts';
import { queryFlagNames } from './askLlamaServer';

const run = promisify(execFile);

/** Builds llama.cpp with the script of a development checkout. Its last line is the program, or what is missing. */
const buildFromSource = (script: string): LlamaRuntimeSource => ({
  async resolveExecutable() {
    // Trimming comes first because output usually ends in a line break: "a\nb\n" gives "b", not an
    // empty string.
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

const PROGRAM = process.platform === 'win32' ? 'llama-server.exe' : 'llama-server';

/** What somebody has installed. */
export const onSearchPath: LlamaRuntimeSource = {
  async resolveExecutable() {
    // Empty entries are dropped, since resolve would turn them into the working folder.
    for (const folder of (process.env.PATH ?? '').split(delimiter).filter(Boolean)) {
      const path = resolve(folder, PROGRAM);
      const isThere = await access(path, constants.X_OK).then(
        () => true,
        () => false,
      );
      if (!isThere) continue;
      const flagNames = await queryFlagNames(path).catch(() => undefined);
      // Only a help text that was read and lacks the flag rules a program out. If the help fails
      // or lists no flags, the path is returned untested. A refusal ends the search, so later
      // folders are not tried.
      if (!flagNames?.size || flagNames.has('models-preset')) return path;
      throw new Error(`${path} is too old: it serves only one model. Install a newer llama.cpp, then try again.`);
    }
    throw new Error(
      'Local models need llama.cpp. Install it from github.com/ggml-org/llama.cpp, so that "llama-server" is on the PATH, then try again.',
    );
  },
};

/** Where nothing else provides llama.cpp, a program that `npm start` runs can build it. Any other takes what is installed. */
export function offerLlamaServer({ extensions }: Pick<PluginSdk, 'extensions'>): void {
  const script = process.env.VORN_LLAMA_SERVER_SCRIPT;
  const [source, title] = script ? [buildFromSource(script), 'its source'] : [onSearchPath, 'the PATH'];
  extensions.add(llamaRuntimePoint, { id: 'own', title, priority: -100 }, source);
}
