/*
 * Gives plugins file access by relative paths, each plugin in the folder that the constructor's
 * callback names for its id. An operation first has its id and path checked and its folder made,
 * and only then touches the file. Common failures come back as sentences with the path as the
 * plugin wrote it, and the original error as their cause. Removing goes past that translation, so
 * what fails there arrives as it was thrown.
 */
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises';
import { dirname, isAbsolute, resolve, sep } from 'node:path';
import { isPluginId } from '@vorn/kernel';
import { replaceFile } from '@vorn/kernel/files';

/** A failure of scoped file access that a plugin may show as it stands. */
export class BusinessError extends Error {
  override readonly name = 'BusinessError';
}

const SENTENCES: Record<string, (path: string) => string> = {
  ENOENT: (path) => `sdk.fs: no such file or directory: "${path}".`,
  EISDIR: (path) => `sdk.fs: "${path}" is a directory.`,
  ENOTDIR: (path) => `sdk.fs: "${path}" is not a directory.`,
  EEXIST: (path) => `sdk.fs: "${path}" already exists.`,
};

/**
 * Anything may be thrown, also null; what has no code gives undefined.
 */
const codeOf = (error: unknown) => (error as NodeJS.ErrnoException | null)?.code;

/** File access that keeps each plugin inside a folder of its own. */
export class ScopedFsService {
  readonly #folderOf: (pluginId: string) => string;

  constructor(folderOf: (pluginId: string) => string) {
    this.#folderOf = folderOf;
  }

  readFile(pluginId: string, path: string): Promise<string> {
    return this.#run(pluginId, path, (file) => readFile(file, 'utf8'));
  }

  writeFile(pluginId: string, path: string, text: string): Promise<void> {
    return this.#run(pluginId, path, async (file) => {
      // Makes the folders on the way, so "a/b.txt" can be written before "a" exists.
      await mkdir(dirname(file), { recursive: true });
      await replaceFile(file, text);
    });
  }

  exists(pluginId: string, path: string): Promise<boolean> {
    return this.#run(pluginId, path, (file) =>
      stat(file).then(
        () => true,
        (error: unknown) => {
          // ENOTDIR means that a file stands where the path needs a folder, as in "a/b.txt/c", so
          // nothing can exist there. Other failures leave the question open and are thrown.
          if (codeOf(error) === 'ENOENT' || codeOf(error) === 'ENOTDIR') return false;
          throw error;
        },
      ),
    );
  }

  mkdir(pluginId: string, path: string): Promise<void> {
    return this.#run(pluginId, path, async (folder) => {
      await mkdir(folder, { recursive: true });
    });
  }

  readdir(pluginId: string, path: string): Promise<string[]> {
    return this.#run(pluginId, path, (folder) => readdir(folder));
  }

  async remove(pluginId: string, path: string): Promise<void> {
    // A missing path is no error here. An empty path means the plugin's whole folder, which the
    // next call makes again.
    await rm(await this.#resolve(pluginId, path), { recursive: true, force: true });
  }

  async #run<T>(pluginId: string, path: string, operation: (resolved: string) => Promise<T>): Promise<T> {
    const resolved = await this.#resolve(pluginId, path);
    try {
      // Without `await`, a rejection would pass by the `catch` below and reach the plugin
      // untranslated.
      return await operation(resolved);
    } catch (error) {
      const sentence = SENTENCES[codeOf(error) ?? ''];
      throw sentence ? new BusinessError(sentence(path), { cause: error }) : error;
    }
  }

  async #resolve(pluginId: string, path: string): Promise<string> {
    if (!isPluginId(pluginId)) throw new BusinessError('sdk.fs: invalid plugin id.');
    if (isAbsolute(path)) throw new BusinessError("sdk.fs paths must be relative to the feature's sandbox directory.");
    const sandbox = resolve(this.#folderOf(pluginId));
    const resolved = resolve(sandbox, path);
    // The separator matters: with the folder "/d/p", the path "../p2/x" becomes "/d/p2/x", which
    // begins with "/d/p" but lies outside. The folder itself is allowed.
    if (resolved !== sandbox && !resolved.startsWith(sandbox + sep)) {
      throw new BusinessError("sdk.fs paths cannot escape the feature's sandbox directory.");
    }
    // Comes after the checks, so a refused call makes no folder.
    await mkdir(sandbox, { recursive: true });
    return resolved;
  }
}
