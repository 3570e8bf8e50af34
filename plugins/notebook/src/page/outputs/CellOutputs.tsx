import type { YCodeCell } from '@jupyter/ydoc';
import { Button, MarkdownView } from '@vorn/ui';
import DOMPurify from 'dompurify';
import { memo, useMemo, useState } from 'react';
import { useCellOutputs } from '../cells/useCell';
import { arrangeOutputs, type OutputView } from './arrangeOutputs';
import { OutputFrame } from './OutputFrame';
import { lastLines, terminalPieces } from './terminalText';

/** More lines make the page slow while they come; the rest is one click away. */
const DRAWN_LINES = 500;

export function CellOutputs({ cell }: { cell: YCodeCell }) {
  const outputs = useCellOutputs(cell);
  const views = useMemo(() => arrangeOutputs(outputs), [outputs]);
  if (views.length === 0) return null;
  return (
    <div className="notebook-results">
      {views.map((view, index) => (
        <Output key={`${index}:${view.kind}`} view={view} />
      ))}
    </div>
  );
}

function Output({ view }: { view: OutputView }) {
  switch (view.kind) {
    case 'text':
      return <TextOutput text={view.text} />;
    case 'picture':
      return <img alt="" src={view.source} width={view.width} className="max-w-full" />;
    case 'table':
      return <TableOutput html={view.html} />;
    case 'markdown':
      return <MarkdownView text={view.text} className="chat-text" />;
    case 'active':
      return <OutputFrame items={view.items} />;
  }
}

const TextOutput = memo(function TextOutput({ text }: { text: string }) {
  const [isWhole, setWhole] = useState(false);
  const { shown, hidden } = useMemo(
    () => (isWhole ? { shown: text, hidden: 0 } : lastLines(text, DRAWN_LINES)),
    [text, isWhole],
  );
  const pieces = useMemo(() => terminalPieces(shown.replace(/\n$/, '')), [shown]);
  return (
    <div>
      {hidden > 0 && (
        <Button variant="ghost" size="xs" className="-ml-2 text-muted-foreground" onClick={() => setWhole(true)}>
          Show {hidden.toLocaleString()} earlier {hidden === 1 ? 'line' : 'lines'}
        </Button>
      )}
      <pre className="notebook-output-text">
        {pieces.map((piece, index) =>
          piece.className ? (
            <span key={index} className={piece.className}>
              {piece.text}
            </span>
          ) : (
            piece.text
          ),
        )}
      </pre>
    </div>
  );
});

const TableOutput = memo(function TableOutput({ html }: { html: string }) {
  const clean = useMemo(
    () =>
      DOMPurify.sanitize(html, { FORBID_TAGS: ['style', 'form', 'input', 'button'], FORBID_ATTR: ['style', 'border'] }),
    [html],
  );
  return <div className="notebook-table" dangerouslySetInnerHTML={{ __html: clean }} />;
});
