import { useDomainState } from '@vorn/kernel/react';
import { workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { openFilesObject } from '../../contracts';
import { FileNotice } from './FileNotices';

/** What was typed in another session and not saved is only there: who opens the file here would write it again. */
export function UnsavedElsewhere({ workSessionId, path }: { workSessionId: string; path: string }) {
  const elsewhere = useDomainState(
    openFilesObject,
    ({ documents }) =>
      documents.find((other) => other.dirty && other.path === path && other.workSessionId !== workSessionId)
        ?.workSessionId,
  );
  const title = useDomainState(
    workSessionsObject,
    ({ workSessions }) => workSessions.find(({ id }) => id === elsewhere)?.title,
  );
  return title !== undefined && <FileNotice>{`This file has unsaved changes in the session “${title}”.`}</FileNotice>;
}
