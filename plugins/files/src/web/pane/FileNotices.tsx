/*
 * Tells in lines below the bar that a save has failed, that the file is gone, or why it can only
 * be read. Several lines can stand together for a file in the workspace, while one outside it gets
 * a single line at most.
 */
import { mergeClasses } from '@vorn/ui';
import { Info, TriangleAlert } from 'lucide-react';
import { type FileDocument, isDirty } from '../document/documentState';

const READ_ONLY = {
  encoding: 'This file is not UTF-8 text and can only be read.',
  outside: 'This file lies outside of the workspace and can only be read.',
};

export const NOT_IN_WORKSPACE = 'This file is no longer in the workspace. Add its folder again to save your changes.';

/** One line below the bar. A failure is told to assistive technology at once. */
export const FileNotice = ({ children, isError = false }: { children: string; isError?: boolean }) => (
  <div
    role={isError ? 'alert' : 'note'}
    className={mergeClasses(
      'flex min-h-8 flex-none items-center gap-2 border-b border-border-subtle px-3 py-1.5 text-xs text-muted-foreground',
      isError && 'text-destructive',
    )}
  >
    {isError ? <TriangleAlert className="flex-none" /> : <Info className="flex-none" />}
    <span className="min-w-0">{children}</span>
  </div>
);

export function FileNotices({ document, isOutside }: { document: FileDocument; isOutside: boolean }) {
  const { file, saveError, gone } = document;
  const isCut = file?.kind === 'text' && file.truncated;
  // A cut file is announced as read-only by its own line, so its other reason is passed over and
  // the two lines do not show together.
  const readOnly = file?.kind === 'text' && !isCut && file.readOnlyReason;
  // Without unsaved changes there is nothing to tell here. A failed save makes the line an alert,
  // but the words stay the same and `saveError` itself is not printed.
  if (isOutside) return isDirty(document) && <FileNotice isError={saveError !== null}>{NOT_IN_WORKSPACE}</FileNotice>;
  return (
    <>
      {saveError && <FileNotice isError>{saveError}</FileNotice>}
      {gone && file && (
        <FileNotice>
          {`This file was deleted, renamed or moved.${isDirty(document) ? ' Save it to have it back here.' : ''}`}
        </FileNotice>
      )}
      {isCut && <FileNotice>Preview limited to the first 1 MiB. This file is read-only.</FileNotice>}
      {readOnly && <FileNotice>{READ_ONLY[readOnly]}</FileNotice>}
    </>
  );
}
