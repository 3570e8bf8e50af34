import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { basename, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Script } from 'node:vm';

const WRAPPER = ['(function (exports, require, module, __filename, __dirname) {', '\n})'] as const;

type ModuleFunction = (...values: [unknown, NodeJS.Require, NodeJS.Module, string, string]) => void;

const DIGEST_BYTES = 32;

const digestOf = (data: Buffer) => createHash('sha256').update(data).digest();

/** V8 would take damaged code for good, and crash. */
function readKept(file: string): Buffer | undefined {
  try {
    const kept = readFileSync(file);
    const data = kept.subarray(DIGEST_BYTES);
    return digestOf(data).equals(kept.subarray(0, DIGEST_BYTES)) ? data : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Spares a start the compiling of the program's own files: V8 reuses what it made of them at an earlier one, as long as its
 * flags are the same. From version 22 on, Node.js can do this by itself.
 */
export class CompiledCode {
  readonly #scripts = new Map<string, Script>();

  constructor(private readonly folder: string) {}

  /** Calls what loads the files. */
  async load<Module>(load: () => Promise<Module>): Promise<Module> {
    const { extensions } = createRequire(import.meta.url);
    const loadPlain = extensions['.js']!;
    const programFolder = dirname(fileURLToPath(import.meta.url));
    extensions['.js'] = (module, file) =>
      dirname(file) === programFolder ? this.#run(module, file) : loadPlain(module, file);
    try {
      return await load();
    } finally {
      extensions['.js'] = loadPlain;
    }
  }

  /** For the next start. */
  keep(): void {
    const scripts = [...this.#scripts];
    if (scripts.every(([, { cachedDataRejected }]) => cachedDataRejected === false)) return;
    try {
      mkdirSync(this.folder, { recursive: true });
      // The folder may have been there before, with other files.
      const kept = readdirSync(this.folder).map((name) => join(this.folder, name));
      for (const file of kept) if (readKept(file)) rmSync(file);
      for (const [name, script] of scripts) {
        const data = script.createCachedData();
        writeFileSync(join(this.folder, name), Buffer.concat([digestOf(data), data]));
      }
    } catch {
      // The next start takes a little longer.
    }
  }

  #run(module: NodeJS.Module, file: string): void {
    // It changes with the text: other code never has the same name.
    const name = basename(file);
    const script = new Script(WRAPPER.join(readFileSync(file, 'utf8')), {
      filename: file,
      columnOffset: -WRAPPER[0].length,
      cachedData: readKept(join(this.folder, name)),
    });
    this.#scripts.set(name, script);
    const run = script.runInThisContext() as ModuleFunction;
    run.call(module.exports, module.exports, createRequire(file), module, file, dirname(file));
  }
}
