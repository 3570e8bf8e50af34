import { access } from 'node:fs/promises';
import { resolve } from 'node:path';
import { type Logger, messageOf } from '@vorn/kernel';
import type { LlamaRuntimeSource } from '../../contracts';

interface LlamaRuntime extends LlamaRuntimeSource {
  title: string;
}

interface ResolveOptions {
  /** A program that someone has named. */
  overridePath?: string | undefined;
  runtimes: readonly LlamaRuntime[];
  logger: Pick<Logger, 'warn'>;
}

/** The path of the llama.cpp server: the named program, else the first that one of the sources can get. */
export async function resolveLlamaRuntime({ overridePath, runtimes, logger }: ResolveOptions): Promise<string> {
  if (overridePath?.trim()) {
    // The server starts in a folder of its own.
    const named = resolve(overridePath.trim());
    await access(named);
    return named;
  }
  let failure: unknown = new Error('The local inference runtime is unavailable.');
  for (const runtime of runtimes) {
    try {
      const path = await runtime.resolveExecutable();
      await access(path);
      return path;
    } catch (error) {
      logger.warn(`Could not get llama.cpp from ${runtime.title}: ${messageOf(error)}`);
      failure = error instanceof Error ? error : new Error('Local inference could not install llama.cpp.');
    }
  }
  throw failure;
}
