import {
  lastPathSegment,
  resolveWorkspacePath,
  toSlashPath,
  type WorkspacePathFolder,
} from '@vorn/plugin-work-sessions/contracts';
import type { FileList } from '../../contracts';

/** How a file or folder is named in a mention: from the session's only folder on, else whole. */
export function fileMentionId(path: string, folders: readonly WorkspacePathFolder[], isFolder: boolean): string {
  const inFolder = folders.length === 1 ? resolveWorkspacePath(folders, path)?.relativePath : undefined;
  const id = inFolder || toSlashPath(path);
  return isFolder ? `${id.replace(/\/+$/, '')}/` : id;
}

export interface MentionCandidate {
  id: string;
  label: string;
  description: string;
  /** What a query is compared with. */
  name: string;
  path: string;
  depth: number;
}

/** The files of a session's folders, each with the shortest words that tell it from the others. */
export function listMentionCandidates(lists: readonly { folder: string; files: FileList }[]): MentionCandidate[] {
  const names = lists.map(({ folder }) => lastPathSegment(folder));
  return lists.flatMap(({ folder, files }, index) => {
    const name = names[index] ?? folder;
    const top = folder.replace(/[/\\]+$/, '');
    const shown = names.filter((other) => other === name).length > 1 ? top : name;
    return files.paths.flatMap((file): MentionCandidate[] => {
      if (file.endsWith('/')) return [];
      const isAlone = lists.length === 1;
      const description = isAlone ? file : toSlashPath(`${shown}/${file}`);
      const path = description.normalize().toLocaleLowerCase();
      const label = lastPathSegment(file);
      const depth = path.split('/').length;
      const id = isAlone ? file : toSlashPath(`${top}/${file}`);
      return [{ id, label, description, name: label.normalize().toLocaleLowerCase(), path, depth }];
    });
  });
}

function rankOf({ name, path }: MentionCandidate, query: string): number | undefined {
  if (query === '' || name === query) return 0;
  if (name.startsWith(query)) return 1;
  if (name.includes(query)) return 2;
  return path.includes(query) ? 3 : undefined;
}

/** The best matches first: by name before path, and what lies higher up before what lies deep. */
export function rankMentionCandidates(
  candidates: readonly MentionCandidate[],
  query: string,
  limit = 50,
): MentionCandidate[] {
  const wanted = query.normalize().toLocaleLowerCase();
  return candidates
    .flatMap((candidate) => {
      const rank = rankOf(candidate, wanted);
      return rank === undefined ? [] : [{ candidate, rank }];
    })
    .toSorted(
      (one, other) =>
        one.rank - other.rank ||
        one.candidate.depth - other.candidate.depth ||
        one.candidate.description.length - other.candidate.description.length,
    )
    .slice(0, limit)
    .map(({ candidate }) => candidate);
}
