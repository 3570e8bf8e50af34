/*
 * Shows the saved items of all sessions, grouped by session, with a search and a filter. Items,
 * sessions, workspaces and the open session come from domain objects, and groupSaved turns them,
 * together with filter and query, into the groups that are drawn. The flat list of those groups
 * gives the result count for telemetry and the position of an item that is opened. Deferred values
 * keep the input and the first rows ahead of the heavier work on a long list.
 */
import { Radio } from '@base-ui/react/radio';
import { countBucket, largeCountBucket, trackEvent } from '@vorn/kernel';
import { useContributions, useDomainState, useSdk } from '@vorn/kernel/react';
import {
  type SavedItem,
  savedItemsObject,
  savedSourcePoint,
  sessionsWindowObject,
  workSessionsObject,
  workspacesObject,
  type WorkSessionsViewProps,
} from '@vorn/plugin-work-sessions/contracts';
import {
  Badge,
  EmptyState,
  focusRing,
  InputGroup,
  InputGroupAddon,
  InputGroupInput,
  mergeClasses,
  RadioGroup,
  useTickingNow,
} from '@vorn/ui';
import { Bookmark, Search } from 'lucide-react';
import { useCallback, useDeferredValue, useEffect, useId, useMemo, useRef, useState } from 'react';
import { SavedItemRow } from './SavedItemRow';
import {
  countSaved,
  firstItems,
  groupSaved,
  presentationOf,
  savedAgeLabel,
  type SavedFilter,
  type SavedGroup,
} from './savedList';
import { useSavedActions } from './useSavedActions';

const FILTERS: readonly [SavedFilter, string][] = [
  ['all', 'All'],
  ['chats', 'Chats'],
  ['text', 'Text'],
];
const SEARCH_RESTS_MS = 800;
/** More than fit into a window. */
const FIRST_ROWS = 40;

interface FilterPillsProps {
  value: SavedFilter;
  counts: Record<SavedFilter, number>;
  onChange: (value: SavedFilter) => void;
}

const FilterPills = ({ value, counts, onChange }: FilterPillsProps) => (
  <RadioGroup aria-label="Show" value={value} onValueChange={onChange} className="flex gap-1">
    {FILTERS.map(([filter, label]) => (
      <Radio.Root
        key={filter}
        value={filter}
        className={mergeClasses(
          'on-tint flex h-control-sm cursor-default items-center gap-1.5 rounded-full border border-transparent px-3 text-xs font-medium transition-colors select-none',
          'not-data-checked:hover:bg-state-hover data-checked:bg-state-selected-strong',
          focusRing,
        )}
      >
        {label}
        <span className="text-muted-foreground tabular-nums">{counts[filter]}</span>
      </Radio.Root>
    ))}
  </RadioGroup>
);

/**
 * Having saved nothing and having found nothing are told apart: with three items saved and a query
 * that fits none, it says "No matches".
 */
const Nothing = ({ isEmpty }: { isEmpty: boolean }) => (
  <EmptyState
    className="py-16"
    icon={isEmpty ? <Bookmark /> : <Search />}
    title={isEmpty ? 'Nothing saved yet' : 'No matches'}
    description={
      isEmpty
        ? 'Select text in a reply and choose Save, or bookmark a chat from its reply.'
        : 'Try another search or filter.'
    }
  />
);

interface GroupProps extends Pick<SavedGroup, 'heading' | 'isCurrent' | 'items'> {
  now: number;
  onOpen: (item: SavedItem) => void;
  onRemove: (item: SavedItem) => void;
}

/**
 * The page holds several groups, so each makes an id of its own to tie its section to its heading.
 */
function Group({ heading, isCurrent, items, now, onOpen, onRemove }: GroupProps) {
  const sources = useContributions(savedSourcePoint);
  const headingId = useId();
  return (
    <section aria-labelledby={headingId}>
      <div className="flex items-center gap-2 px-2.5 pb-1">
        <h2 id={headingId} className="truncate text-xs font-medium text-muted-foreground">
          {heading}
        </h2>
        {isCurrent && <Badge variant="secondary">This session</Badge>}
      </div>
      <ul className="flex flex-col gap-px">
        {items.map((item) => (
          <SavedItemRow
            key={item.id}
            item={item}
            presentation={presentationOf(item, sources)}
            age={savedAgeLabel(item.createdAt, now)}
            onOpen={onOpen}
            onRemove={onRemove}
          />
        ))}
      </ul>
    </section>
  );
}

/** Tells of a search once it rests, and of the same one only once. */
function useSearchTelemetry(query: string, results: number): void {
  const sdk = useSdk();
  // Holds only the query told last, in a ref so that setting it doesn't render. Resting on "a",
  // "b" and "a" again sends three events; resting on "a", clearing the field and typing "a" again
  // sends one.
  const told = useRef('');
  // Each new query or result count clears the timer and starts it anew. Typing "atl" and 300 ms
  // later "atlas" sends one event, 800 ms after the last change, with the count that belongs to
  // it.
  useEffect(() => {
    if (query === '' || query === told.current) return undefined;
    const timer = setTimeout(() => {
      told.current = query;
      // The event gets the length and the count as buckets, not the words that were typed.
      trackEvent(sdk, 'saved-page-searched', {
        queryLength: largeCountBucket(query.length),
        results: countBucket(results),
      });
    }, SEARCH_RESTS_MS);
    return () => clearTimeout(timer);
  }, [sdk, query, results]);
}

/**
 * One shared array, so that a domain object which isn't there gives the same empty list on each
 * render and the memos that depend on it hold.
 */
const NONE: readonly never[] = [];

/** Everything that was saved, from all sessions. */
export function SavedPage({ keyboardRef }: WorkSessionsViewProps) {
  const sdk = useSdk();
  const items = useDomainState(savedItemsObject, (state) => state.items) ?? NONE;
  const sessions = useDomainState(workSessionsObject, (state) => state.workSessions) ?? NONE;
  const workspaces = useDomainState(workspacesObject, (state) => state.workspaces) ?? NONE;
  const activeWorkSessionId = useDomainState(sessionsWindowObject, (state) => state.activeWorkSessionId) ?? null;
  const sources = useContributions(savedSourcePoint);
  const [typed, setTyped] = useState('');
  const [filter, setFilter] = useState<SavedFilter>('all');
  // The field shows `typed` at once, while grouping follows with this later value, so a long list
  // doesn't hold up the typing.
  const query = useDeferredValue(typed);
  // Neither counts nor groups depend on the time, so a new `now` changes the ages without grouping
  // again.
  const now = useTickingNow(30_000);
  // The page shows at once, however long the list is.
  const limit = useDeferredValue(Infinity, FIRST_ROWS);
  const actions = useSavedActions();

  // Counted over everything saved, without filter or query, so the numbers on the pills stay put
  // during a search.
  const counts = useMemo(() => countSaved(items, sources), [items, sources]);
  const groups = useMemo(
    () => groupSaved({ items, sources, sessions, workspaces, activeWorkSessionId, filter, query }),
    [items, sources, sessions, workspaces, activeWorkSessionId, filter, query],
  );
  // Taken from the groups and not from the rows drawn: while the first 40 of 300 found items are
  // on screen, the count is already 300.
  const shown = useMemo(() => groups.flatMap((group) => group.items), [groups]);
  useSearchTelemetry(query.trim(), shown.length);

  // The position is the one in the filtered list, counted from 0 across groups: the first item of
  // the second group, after a group of three, is passed with 3.
  const open = useCallback((item: SavedItem) => void actions.open(item, shown.indexOf(item)), [actions, shown]);
  // Doesn't depend on `shown`, so unlike `open` it stays the same function when the search finds
  // something else.
  const remove = useCallback((item: SavedItem) => void actions.remove(item), [actions]);

  return (
    <div data-qa-id="saved-page" className="size-full overflow-y-auto [scrollbar-gutter:stable_both-edges]">
      <div className="mx-auto flex min-h-full max-w-190 flex-col px-4 pt-10 pb-8">
        <header className="px-2.5">
          <p className="text-xl font-medium">Saved</p>
          <p className="text-muted-foreground">Chats you’ve bookmarked and text you’ve saved, from every session.</p>
        </header>
        <div className="mt-5 mb-6 flex flex-col gap-3 px-2.5">
          <InputGroup>
            <InputGroupAddon>
              <Search />
            </InputGroupAddon>
            <InputGroupInput
              ref={keyboardRef}
              type="search"
              aria-label="Search saved"
              placeholder="Search saved"
              value={typed}
              onChange={(event) => setTyped(event.target.value)}
            />
          </InputGroup>
          <FilterPills
            value={filter}
            counts={counts}
            onChange={(next) => {
              setFilter(next);
              trackEvent(sdk, 'saved-page-filtered', { filter: next });
            }}
          />
        </div>
        {groups.length === 0 && <Nothing isEmpty={items.length === 0} />}
        <div className="flex flex-col gap-6">
          {firstItems(groups, limit).map((group) => (
            <Group key={group.workSessionId} {...group} now={now} onOpen={open} onRemove={remove} />
          ))}
        </div>
      </div>
    </div>
  );
}
