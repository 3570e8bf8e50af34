import { ChangedOnDiskDialog, FindScope, TooltipProvider } from '@vorn/ui';
import { useEffect, useMemo, useState } from 'react';
import type { NotebookConnectMessage } from '../contracts';
import { NotebookBar } from './bar/NotebookBar';
import { NotebookNotices } from './bar/NotebookNotices';
import { CellList } from './cells/CellList';
import { NotebookEditor } from './cells/NotebookEditor';
import { NotebookPageProvider } from './notebookPage';
import { PythonRail } from './rail/PythonRail';
import type { PageSession } from './session/PageSession';
import { usePageState } from './session/useSession';

interface NotebookPageProps {
  session: PageSession;
  bootstrap: NotebookConnectMessage['bootstrap'];
  /** The keyboard has its place. */
  onReady: (editor: NotebookEditor) => void;
}

export function NotebookPage({ session, bootstrap, onReady }: NotebookPageProps) {
  const { client, isAskingToOverwrite } = usePageState(session);
  const { outputDocumentUrl, presentation } = bootstrap;
  const [isRailOpen, setRailOpen] = useState(presentation?.rail.initialCollapsed === false);
  const parts = useMemo(() => {
    if (!client) return undefined;
    const run = (ids: string[]) => {
      const cells = ids.map((id) => ({ id }));
      // What goes wrong stands below the cell or in a notice.
      client.request('execute', { cells }).catch(() => {});
    };
    return { client, session, outputDocumentUrl, editor: new NotebookEditor(client.notebook, run) };
  }, [client, session, outputDocumentUrl]);
  useEffect(() => {
    if (parts) onReady(parts.editor);
  }, [parts, onReady]);
  if (!parts) return null;
  const rail = presentation?.rail;
  return (
    <NotebookPageProvider value={parts}>
      <TooltipProvider>
        <div className="flex h-full flex-col">
          <NotebookBar
            isRailOpen={isRailOpen}
            onToggleRail={rail?.visible ? () => setRailOpen(!isRailOpen) : undefined}
          />
          <NotebookNotices />
          <div className="flex min-h-0 flex-1">
            <FindScope
              placeholder="Find in notebook"
              qaPrefix="notebook-find"
              searchRootSelector=".notebook-cells"
              className="flex min-w-0 flex-1"
            >
              <CellList />
            </FindScope>
            {rail?.visible && isRailOpen && <PythonRail side={rail.side} onClose={() => setRailOpen(false)} />}
          </div>
          {isAskingToOverwrite && (
            <ChangedOnDiskDialog
              onCancel={session.keepUnsaved}
              onReload={() => void session.discard()}
              onOverwrite={() => session.save({ overwrite: true })}
            />
          )}
        </div>
      </TooltipProvider>
    </NotebookPageProvider>
  );
}
