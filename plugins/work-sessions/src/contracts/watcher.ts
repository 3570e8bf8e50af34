import { defineDomainObject, type Disposer, kernelSystemObject, type PluginSdk } from '@vorn/kernel';
import picomatch from 'picomatch/posix';
import { z } from 'zod';
import { ignoresPathCase, toSlashPath } from './paths';

export const WatchedFolder = z.object({
  path: z.string(),
  state: z.enum(['starting', 'active', 'retrying', 'failed']),
});
export type WatchedFolder = z.infer<typeof WatchedFolder>;

export const FileChangeType = z.enum(['create', 'update', 'delete']);
export type FileChangeType = z.infer<typeof FileChangeType>;

/** The path is absolute. */
export const FileChange = z.object({ path: z.string(), type: FileChangeType });
export type FileChange = z.infer<typeof FileChange>;

export const FileChangeBatch = z.object({
  /** The watched folder, as its `WatchedFolder` spells it. */
  root: z.string(),
  changes: z.array(FileChange),
});
export type FileChangeBatch = z.infer<typeof FileChangeBatch>;

export const fileWatcherObject = defineDomainObject({
  id: 'vorn.work-sessions/file-watcher',
  home: 'main',
  description: 'Watched workspace folders and the file changes in them.',
  state: z.object({ watched: z.array(WatchedFolder) }),
  events: { changed: FileChangeBatch },
});

export interface FileWatchFilterOptions {
  /** Globs of which a path must match one; without any, every path passes. */
  includes?: readonly string[];
  excludes?: readonly string[];
  types?: readonly FileChangeType[];
}

/** Picks from a batch what a listener cares for. */
export function createFileWatchFilter({
  includes = [],
  excludes = [],
  types,
}: FileWatchFilterOptions): (changes: readonly FileChange[]) => FileChange[] {
  const matcher = (globs: readonly string[]) =>
    picomatch([...globs], { dot: true, nocase: ignoresPathCase(), format: toSlashPath });
  const isIncluded = includes.length > 0 ? matcher(includes) : () => true;
  const isExcluded = excludes.length > 0 ? matcher(excludes) : () => false;
  return (changes) =>
    changes.filter(({ path, type }) => (types?.includes(type) ?? true) && isIncluded(path) && !isExcluded(path));
}

/** The text as a glob that matches only itself. */
export function escapeGlob(text: string): string {
  return text.replace(/[\\*?[\]{}()!]/g, '\\$&');
}

/** A glob for a path alone, or for all that is in it. */
export function pathGlob(path: string, { withContents = false } = {}): string {
  return escapeGlob(toSlashPath(path).replace(/\/+$/, '')) + (withContents ? '/**' : '');
}

/** Calls the listener for each batch of changes in workspaces that holds some of the wanted ones, until it is ended. */
export function watchFileChanges(
  { domainObjects }: { domainObjects: Pick<PluginSdk['domainObjects'], 'track'> },
  options: FileWatchFilterOptions,
  listener: (changes: FileChange[]) => void,
): Disposer {
  const filter = createFileWatchFilter(options);
  let stopListening: Disposer | undefined;
  const stopTracking = domainObjects.track(fileWatcherObject, {
    added(watcher) {
      stopListening = watcher.on('changed', ({ root, changes }) => {
        // In a folder that is watched from now on anything may have changed before.
        const isNew = changes.some(({ path, type }) => path === root && type === 'create');
        const wanted = isNew ? changes : filter(changes);
        if (wanted.length > 0) listener(wanted);
      });
    },
  });
  return () => {
    void stopTracking();
    void stopListening?.();
  };
}

/**
 * Calls the listener when the person comes back to the program, until it is ended: a network drive tells nothing of what
 * others wrote there meanwhile. The page itself does not hear of it while a terminal or notebook has the keyboard.
 */
export function watchReturns(
  { domainObjects }: { domainObjects: Pick<PluginSdk['domainObjects'], 'track'> },
  listener: () => void,
): Disposer {
  let stopListening: Disposer | undefined;
  const stopTracking = domainObjects.track(kernelSystemObject, {
    added: (system) => void (stopListening = system.on('app-focused', listener)),
  });
  return () => {
    void stopTracking();
    void stopListening?.();
  };
}
