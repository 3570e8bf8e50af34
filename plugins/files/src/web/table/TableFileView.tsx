/*
 * Shows a file as a table in a viewer that is loaded on demand. The file's bytes or the draft text
 * become a source, and an effect hands each new source to one TableView, which is kept until the
 * view goes or shows another file. Scroll position and order are remembered by pane and path, so
 * they outlive the component. What is drawn depends on whether the last outcome belongs to the
 * present source: a spinner, an error or the table.
 */
import { messageOf } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { themeObject } from '@vorn/plugin-shell/contracts';
import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';
import {
  Button,
  ContextMenu,
  ContextMenuContent,
  ContextMenuTrigger,
  DropdownMenuItem,
  EmptyState,
  Spinner,
} from '@vorn/ui';
import { ListFilter, TableProperties } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { fileBaseName } from '../../contracts';
import { delimiterOf } from '../document/documentState';
import type { FileViewProps } from '../pane/viewers';
import type { ViewerElement } from './perspective';
import type { TableOrder, TableSource, TableView } from './tableViewerRuntime';

type Runtime = typeof import('./tableViewerRuntime');
let runtime: Promise<Runtime> | undefined;

/** All tables of the window share one load. After one that failed the next table tries again. */
const loadRuntime = () =>
  (runtime ??= import('./tableViewerRuntime').catch((error: unknown) => {
    // A rejected promise left here would be handed to all later tables.
    runtime = undefined;
    throw new Error('The table viewer failed to load.', { cause: error });
  }));

const TableFileError = ({ title, message, action }: { title: string; message: string; action?: ReactNode }) => (
  <EmptyState role="alert" className="min-h-0 flex-1" icon={<TableProperties />} title={title} description={message}>
    {action}
  </EmptyState>
);

/** How far the tables of panes were scrolled. */
const scrolled = new PaneMemory<{ top: number; left: number }>(100, 'tables');
/** How they were sorted, filtered and grouped. */
const orders = new PaneMemory<TableOrder>(100, 'table-orders');

/**
 * The grid sits in a shadow root, which a selector from outside does not enter, so this takes two
 * steps. It finds nothing while the only viewer is invisible.
 */
const gridIn = (holder: Element) =>
  holder
    .querySelector('perspective-viewer:not(.invisible) perspective-viewer-datagrid')
    ?.shadowRoot?.querySelector<HTMLElement>('regular-table');

/** The rows and columns of a file. */
export function TableFileView({ paneId, relativePath, document, controller, keyboardRef }: FileViewProps) {
  const { file, draft } = document;
  const isDark = useDomainState(themeObject, ({ mode }) => mode) === 'dark';
  const holder = useRef<HTMLDivElement>(null);
  const memory = `${paneId} ${relativePath}`;
  const title = fileBaseName(relativePath);
  const delimiter = delimiterOf(relativePath);
  // The memo matters for more than speed: the effect and `current` below compare sources by
  // identity, so a new object on each render would load the table without end. atob gives one
  // character per byte, so 'AQI=' becomes the bytes 1 and 2.
  const source = useMemo(
    (): TableSource | undefined =>
      file?.kind === 'table'
        ? { kind: 'bytes', bytes: Uint8Array.from(atob(file.base64), (letter) => letter.charCodeAt(0)) }
        : delimiter && { kind: 'csv', text: draft, delimiter },
    [file, draft, delimiter],
  );
  const isCut = file?.kind === 'text' && file.truncated;
  const [shown, setShown] = useState<{ source: TableSource; failure?: string }>();
  const table = useRef<TableView>(undefined);

  const keepPlace = useCallback(() => {
    const grid = holder.current && gridIn(holder.current);
    if (grid) scrolled.keep(memory, { top: grid.scrollTop, left: grid.scrollLeft });
  }, [memory]);

  // Once the page has let go of it, a table has no place any more.
  useLayoutEffect(
    () => () => {
      // This also runs when the pane or path changes. The keepPlace of that time still has the old
      // key, so the position is stored for the file it belongs to, before close takes the table
      // away.
      keepPlace();
      table.current?.close();
      table.current = undefined;
      keyboardRef(null);
    },
    [keepPlace, keyboardRef],
  );

  useEffect(() => {
    if (!source || isCut) return undefined;
    // Each run has its own flag. When the source or theme changes during a load, the older run
    // finds its flag false and leaves the state alone.
    let isCurrent = true;
    const show = async () => {
      try {
        const { TableView } = await loadRuntime();
        const place = holder.current;
        if (!isCurrent || !place) return;
        // Asked before the table is shown, because afterwards there is a grid in either case. Only
        // a grid that was not there before gets the remembered position and the keyboard; an edit
        // or a new theme leaves the person where they are.
        const isThere = gridIn(place);
        table.current ??= TableView.open();
        await table.current.show(place, source, title, isDark, {
          recall: () => orders.recall(memory),
          keep: (order) => orders.keep(memory, order),
        });
        if (!isCurrent) return;
        if (!isThere) {
          gridIn(place)?.scrollTo(scrolled.recall(memory) ?? {});
          keyboardRef(gridIn(place) ?? null);
        }
        setShown({ source });
      } catch (error) {
        if (!isCurrent) return;
        // The error takes the place of the grid with the next render, so its position is read
        // while it is still there.
        keepPlace();
        setShown({ source, failure: messageOf(error, 'The table could not be loaded.') });
      }
    };
    void show();
    return () => void (isCurrent = false);
  }, [source, isCut, title, isDark, memory, keepPlace, keyboardRef]);

  const showSource = (label: string) => (
    <Button variant="outline" size="sm" onClick={() => controller.setRendered(false)}>
      {label}
    </Button>
  );
  // The effect above skips such a file too, since a table of its first part would look like the
  // whole.
  if (isCut) {
    return (
      <TableFileError
        title="File too large for table view"
        message="Table view needs the whole file, and this file is larger than the 1 MiB limit for text files. Use the read-only text preview or open it in an external editor."
        action={showSource('Show text preview')}
      />
    );
  }
  // An outcome for an earlier source does not count. After an edit the error gives way to the
  // holder again, which the next attempt needs to draw in.
  const current = shown?.source === source ? shown : undefined;
  if (current?.failure) {
    // Without a delimiter there is no source text to offer, so the error has no button.
    const action = delimiter && showSource('Show source');
    return <TableFileError title="Could not show this table" message={current.failure} action={action} />;
  }
  return (
    <section aria-label={`Table view of ${title}`} aria-busy={!current} className="relative min-h-0 flex-1">
      {!current && (
        <div role="status" className="absolute inset-x-0 top-0 flex items-center gap-2 px-3 py-2 text-muted-foreground">
          <Spinner /> Loading table…
        </div>
      )}
      <ContextMenu>
        <ContextMenuTrigger ref={holder} className="absolute inset-0" />
        <ContextMenuContent>
          <DropdownMenuItem
            onClick={() => void holder.current?.querySelector<ViewerElement>('perspective-viewer')?.toggleConfig()}
          >
            <ListFilter /> Filter and group
          </DropdownMenuItem>
        </ContextMenuContent>
      </ContextMenu>
    </section>
  );
}
