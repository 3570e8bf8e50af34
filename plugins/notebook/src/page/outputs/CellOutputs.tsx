import type { YCodeCell } from '@jupyter/ydoc';
import { Button } from '@vorn/ui';
import { MarkdownView } from '@vorn/ui/markdown';
import DOMPurify from 'dompurify';
import { memo, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useCellOutputs } from '../useCell';
import { arrangeOutputs, type OutputView } from './arrangeOutputs';
import { OutputFrame } from './OutputFrame';
import { firstRows } from './firstRows';
import { lastLines, terminalPieces } from './terminalText';

/** More lines make the page slow while they come; the rest is one click away. */
const DRAWN_LINES = 500;
/** Each row has many parts. Pandas itself leaves out all but ten of more than 60, unless it is told otherwise. */
const DRAWN_ROWS = 100;
/** Each click on that draws so many times more. */
const MORE_LINES = 10;

export function CellOutputs({ cell, isRunning }: { cell: YCodeCell; isRunning: boolean }) {
  const outputs = useCellOutputs(cell);
  const views = useMemo(() => arrangeOutputs(outputs), [outputs]);
  if (views.length === 0) return null;
  return (
    <div className="notebook-results">
      {views.map((view, index) => (
        <Output key={`${index}:${view.kind}`} view={view} isRunning={isRunning} />
      ))}
    </div>
  );
}

function Output({ view, isRunning }: { view: OutputView; isRunning: boolean }) {
  switch (view.kind) {
    case 'text':
      return <TextOutput {...view} isRunning={isRunning} />;
    case 'picture':
      return <img alt={view.name} src={view.source} width={view.width} className="max-w-full" />;
    case 'table':
      return <TableOutput html={view.html} />;
    case 'markdown':
      return <MarkdownView text={view.text} className="chat-text" />;
    case 'active':
      return <OutputFrame items={view.items} />;
  }
}

interface TextOutputProps {
  text: string;
  isWarning?: boolean;
  isError?: boolean;
  isRunning: boolean;
}

/**
 * Text in the colours of a terminal. A long one scrolls by itself, and follows what is still being written. Of an error
 * the end is shown first, where Python says what went wrong.
 */
const TextOutput = memo(function TextOutput({ text, isWarning = false, isError = false, isRunning }: TextOutputProps) {
  const [lines, setLines] = useState(DRAWN_LINES);
  const { shown, hidden } = useMemo(() => lastLines(text, lines), [text, lines]);
  const pieces = useMemo(() => terminalPieces(shown.replace(/\n$/, '')), [shown]);
  const box = useRef<HTMLPreElement>(null);
  const isAtEnd = useRef(isRunning || isError);
  useLayoutEffect(() => {
    const { current } = box;
    const follow = () => {
      if (current && isAtEnd.current) current.scrollTop = current.scrollHeight;
    };
    follow();
    if (!current || !isError) return undefined;
    // In a pane that becomes narrower its lines break, and the last ones would go out of view.
    const size = new ResizeObserver(follow);
    size.observe(current);
    return () => size.disconnect();
  }, [pieces, isError]);
  return (
    <div className={isWarning ? 'notebook-warning on-tint' : undefined}>
      <MoreButton hidden={hidden} what="earlier line" onClick={() => setLines(lines * MORE_LINES)} />
      <pre
        ref={box}
        className="notebook-output-text"
        onScroll={({ currentTarget: { scrollTop, scrollHeight, clientHeight } }) => {
          isAtEnd.current = scrollTop + clientHeight >= scrollHeight - 8;
        }}
      >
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
  const [rows, setRows] = useState(DRAWN_ROWS);
  const { clean, hidden } = useMemo(() => {
    const { shown, hidden: left } = firstRows(html, rows);
    const forbidden = { FORBID_TAGS: ['style', 'form', 'input', 'button'], FORBID_ATTR: ['style', 'border'] };
    return { clean: DOMPurify.sanitize(shown, forbidden), hidden: left };
  }, [html, rows]);
  return (
    <div className="min-w-0">
      <div className="notebook-table" dangerouslySetInnerHTML={{ __html: clean }} />
      <MoreButton hidden={hidden} what="further row" onClick={() => setRows(rows * MORE_LINES)} />
    </div>
  );
});

const MoreButton = ({ hidden, what, onClick }: { hidden: number; what: string; onClick: () => void }) =>
  hidden > 0 && (
    <Button variant="ghost" size="xs" className="-ml-2 text-muted-foreground" onClick={onClick}>
      {hidden.toLocaleString('en')} {hidden === 1 ? what : `${what}s`}: show more
    </Button>
  );
