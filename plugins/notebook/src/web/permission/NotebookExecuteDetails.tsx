import { useDomainState } from '@vorn/kernel/react';
import { panesObject } from '@vorn/plugin-work-sessions/contracts';
import { NOTEBOOK_PANE_KIND, notebookPanePath, paneNotebookId } from '../../contracts';
import { executedCells } from './executedCells';

interface ExecuteRequest {
  metadata: Readonly<Record<string, unknown>>;
  args: unknown;
}

/** What a request to run cells is about: the notebook, the cells and their code. */
export function NotebookExecuteDetails({ request }: { request: ExecuteRequest }) {
  const args = (typeof request.args === 'object' && request.args !== null ? request.args : {}) as Record<
    string,
    unknown
  >;
  const name = useNotebookName(args.notebook_id);
  const cells = executedCells(request.metadata);
  // The tool adds the code of cells that the agent named only by their numbers.
  const code = [args.code, args.source, request.metadata.code].find((text) => typeof text === 'string' && text !== '');
  return (
    <div className="grid grid-cols-1 gap-3 empty:hidden">
      {name && <DetailRow qaId="notebook-execute-notebook" label="Notebook" value={name} />}
      {cells && <DetailRow qaId="notebook-execute-cells" {...cells} />}
      {typeof code === 'string' && (
        <pre
          data-qa-id="notebook-execute-code"
          className="max-h-60 overflow-auto rounded-md bg-pane px-3 py-2 font-mono text-xs leading-snug whitespace-pre"
        >
          {code}
        </pre>
      )}
    </div>
  );
}

/** The file, or without one the title, of the first pane that shows the notebook. */
function useNotebookName(notebookId: unknown): string | undefined {
  return useDomainState(panesObject, ({ byWorkSession }) => {
    for (const { panes } of Object.values(byWorkSession)) {
      const pane = panes.find(
        (candidate) =>
          candidate.kind === NOTEBOOK_PANE_KIND &&
          typeof notebookId === 'string' &&
          paneNotebookId(candidate) === notebookId,
      );
      if (pane) return notebookPanePath(pane) ?? pane.title;
    }
    return undefined;
  });
}

const DetailRow = ({ qaId, label, value }: { qaId: string; label: string; value: string }) => (
  <div className="flex gap-x-3 rounded-md bg-pane px-3 py-2 text-xs leading-snug @max-[16rem]:flex-col">
    <span className="flex-none text-muted-foreground">{label}</span>
    <span data-qa-id={qaId} className="min-w-0 font-mono wrap-anywhere">
      {value}
    </span>
  </div>
);
