/*
 * Draws a list of activity entries as buttons, optionally narrowed to one domain object. It keeps
 * no state: the entries, the filter and the reaction to a click all come from the parent.
 */
import { mapPalette } from '../palette';
import type { ActivityEntry } from './DomainActivityLog';

interface DomainActivityFeedProps {
  /**
   * Drawn in the order given, so the newest stands on top only if the caller passes them that way,
   * as DomainActivityLog does.
   */
  entries: readonly ActivityEntry[];
  /** Shows one domain object only. */
  filter: string | null;
  /**
   * Gets the id of the domain object, not of the entry, so a click on any entry of the same object
   * does the same.
   */
  onPick: (domainId: string) => void;
}

/** What happens in the program, as it happens. */
export function DomainActivityFeed({ entries, filter, onPick }: DomainActivityFeedProps) {
  // Only null means no filter. An id without entries gives an empty list, which shows the waiting
  // text.
  const shown = filter === null ? entries : entries.filter(({ domainId }) => domainId === filter);
  // Rows are keyed by the entry's id, so entries added on top don't disturb the rows already
  // there. A payload takes a second line under the name; an empty one, as state changes have,
  // leaves that line out.
  return (
    <section className="flex min-h-0 flex-1 flex-col">
      <h3 className="px-3 pt-2.5 pb-1 text-xs font-medium text-muted-foreground">
        Live activity{filter !== null && ' for the selected object'}
      </h3>
      <ol data-qa-id="domain-map-log" className="min-h-0 flex-1 overflow-y-auto pb-2">
        {shown.length === 0 && <li className="px-3 py-1 text-xs text-muted-foreground">Waiting for activity…</li>}
        {shown.map(({ id, domainId, kind, name, users, payload }) => (
          <li key={id}>
            <button
              type="button"
              data-qa-id="domain-map-log-entry"
              onClick={() => onPick(domainId)}
              className="grid w-full grid-cols-[auto_1fr_auto] items-center gap-x-2 px-3 py-1 text-left font-mono text-xs outline-hidden hover:bg-state-hover focus-visible:bg-state-selected"
            >
              <span aria-hidden className="size-1.75 rounded-full" style={{ background: mapPalette[kind] }} />
              {/* What happened says more than the end of a long id. */}
              <span className="flex min-w-0">
                <span className="min-w-0 truncate">{domainId}</span>
                <span className="max-w-3/4 flex-none truncate whitespace-pre"> · {name}</span>
              </span>
              <span title="Plugins declaring they use it" className="font-sans text-muted-foreground tabular-nums">
                → {users}
              </span>
              {payload !== '' && <span className="col-start-2 truncate text-muted-foreground">{payload}</span>}
            </button>
          </li>
        ))}
      </ol>
    </section>
  );
}
