import type { MentionSourceImplementation } from '@vorn/plugin-chat/contracts';
import { LateFileIcon } from '@vorn/ui';
import { FileText } from 'lucide-react';
import type { ComponentType } from 'react';
import type { FileList } from '../../contracts';
import { fetchFileList, fileListQuery, forgetChangedLists } from '../fileLists';
import type { FilesServices } from '../services';
import { fileMentionCodec } from './fileMentionCodec';
import { listMentionCandidates, type MentionCandidate, rankMentionCandidates } from './fileMentions';

const noFiles: FileList = { paths: [], truncated: false };

const icons = new Map<string, ComponentType<{ className?: string }>>();

/** One component for each file, so that a list that is drawn again keeps its rows. */
function iconOf(path: string): ComponentType<{ className?: string }> {
  const icon = icons.get(path) ?? (({ className }) => <LateFileIcon path={path} className={className} />);
  icons.set(path, icon);
  return icon;
}

/** The files of a session behind the "@" of its composer. */
export function createFileMentionSource({
  sdk,
  queries,
}: Pick<FilesServices, 'sdk' | 'queries'>): MentionSourceImplementation {
  let last: { lists: readonly FileList[]; candidates: MentionCandidate[] } = { lists: [], candidates: [] };

  sdk.onDispose(forgetChangedLists(sdk, queries));

  /** What is known already is searched at once, also when it is old: then a fresh list follows for the next letter. */
  const listFiles = async (folder: string): Promise<FileList> => {
    const known = queries.getQueryData<FileList>(fileListQuery(sdk, folder).queryKey);
    const fetching = fetchFileList(sdk, queries, folder).catch(() => noFiles);
    return known ?? fetching;
  };

  return {
    icon: FileText,
    iconOf,
    async search(query, { workspaceFolders, directory, signal }) {
      const folders =
        workspaceFolders.length > 0 ? workspaceFolders.map(({ path }) => path) : directory ? [directory] : [];
      const lists = await Promise.all(folders.map(listFiles));
      if (signal.aborted) return [];
      if (lists.length !== last.lists.length || lists.some((list, index) => list !== last.lists[index])) {
        const files = lists.map((list, index) => ({ folder: folders[index] ?? '', files: list }));
        last = { lists, candidates: listMentionCandidates(files) };
      }
      return rankMentionCandidates(last.candidates, query).map(({ id, label, description }) => ({
        id,
        label,
        detail: description,
        icon: iconOf(id),
      }));
    },
    resolve: ({ id }) => ({ text: fileMentionCodec.serialize({ id }).trimEnd() }),
  };
}
