/*
 * Renders what a dry run would change: a list with one row per package, and a menu that narrows
 * that list to one category. Both draw on the changes, counts and total worked out beforehand in
 * dependencyChanges, and share one table of icons and colours. The menu keeps no state: it reports
 * a choice through onChange, and the parent passes the new value and the filtered changes back in.
 */
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
  mergeClasses,
} from '@vorn/ui';
import {
  ArrowRight,
  CircleArrowDown,
  CircleArrowUp,
  CircleMinus,
  CirclePlus,
  ListFilter,
  type LucideIcon,
  RefreshCw,
} from 'lucide-react';
import type { PackageChange } from '../../contracts';
import {
  CHANGE_CATEGORIES,
  CHANGE_LABELS,
  type ChangeCategory,
  type ChangeFilter,
  type DependencyChanges,
} from './dependencyChanges';

/**
 * The Record type makes a new category without an icon and tone a compile error.
 */
const looks: Record<ChangeCategory, { Icon: LucideIcon; tone: string }> = {
  upgraded: { Icon: CircleArrowUp, tone: 'text-success' },
  downgraded: { Icon: CircleArrowDown, tone: 'text-warning' },
  added: { Icon: CirclePlus, tone: 'text-info' },
  removed: { Icon: CircleMinus, tone: 'text-destructive' },
  rebuilt: { Icon: RefreshCw, tone: 'text-muted-foreground' },
};

/**
 * The icon is hidden from screen readers, so whoever uses it has to put the category into words
 * beside it, as the list and the menu do.
 */
function CategoryIcon({ category }: { category: ChangeCategory }) {
  const { Icon, tone } = looks[category];
  return <Icon aria-hidden className={mergeClasses('shrink-0', tone)} />;
}

/**
 * Shows the rows in the order given and does no filtering or sorting of its own.
 */
export function DependencyChangeList({ changes, qaId }: Pick<DependencyChanges, 'changes'> & { qaId?: string }) {
  // The list may be empty because of the filter or the search as well as because nothing changes,
  // which is why the text speaks of matching.
  if (changes.length === 0) return <p className="text-muted-foreground">No matching changes.</p>;
  return (
    <ul data-qa-id={qaId} className="divide-y divide-border-subtle">
      {changes.map(({ category, change }) => (
        <li key={`${category} ${change.name}`} className="flex h-8 items-center gap-2">
          <CategoryIcon category={category} />
          <span className="sr-only">{CHANGE_LABELS[category]}</span>
          <span title={change.name} className="mr-auto truncate">
            {change.name}
          </span>
          <ChangeVersions category={category} change={change} />
        </li>
      ))}
    </ul>
  );
}

/**
 * An upgrade from 1 to 2 reads as 1, an arrow, then 2. An added or removed package has one version
 * to show, without an arrow.
 */
function ChangeVersions({ category, change }: { category: ChangeCategory; change: PackageChange }) {
  const { fromVersion, toVersion } = change;
  // For these two the new version is preferred and the old one fills in when the new one is null
  // or undefined, so one expression serves both cases.
  const isSingle = category === 'added' || category === 'removed';
  return (
    <span className="flex shrink-0 items-center gap-1 text-muted-foreground tabular-nums">
      {isSingle ? (
        (toVersion ?? fromVersion)
      ) : (
        <>
          {fromVersion}
          <ArrowRight aria-label="to" className="size-3" />
          <span className="text-foreground">{toVersion}</span>
        </>
      )}
    </span>
  );
}

/**
 * The counts and the total must be those before filter and search, or the menu would lose the
 * other categories as soon as one is chosen.
 */
interface DependencyChangeFilterProps extends Pick<DependencyChanges, 'counts' | 'total'> {
  value: ChangeFilter;
  onChange: (filter: ChangeFilter) => void;
  /** The numbers are those of an earlier choice. */
  isResolving?: boolean;
  qaPrefix: string;
}

export function DependencyChangeFilter(props: DependencyChangeFilterProps) {
  const { value, onChange, counts, total, isResolving = false, qaPrefix } = props;
  // Adds the one filter value that is not a category, so that a label can be looked up for
  // whatever is chosen.
  const labels = { all: 'All', ...CHANGE_LABELS };
  // Categories without changes are left out. With 2 upgraded, 1 removed and nothing else, the menu
  // offers All 3, Upgraded 2 and Removed 1. While resolving, the entries still follow the earlier
  // counts, but a dash takes the place of the numbers.
  const entries = CHANGE_CATEGORIES.filter((category) => counts[category] > 0);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant={value === 'all' ? 'ghost' : 'secondary'}
            size="icon-xs"
            aria-label={`Filter dependency changes: ${labels[value]}`}
            data-active={value === 'all' ? undefined : ''}
            data-qa-id={`${qaPrefix}-filter`}
          />
        }
      >
        <ListFilter />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuGroup>
          <DropdownMenuLabel>Show</DropdownMenuLabel>
          <DropdownMenuRadioGroup value={value} onValueChange={(next: ChangeFilter) => onChange(next)}>
            {(['all', ...entries] as const).map((entry) => (
              <DropdownMenuRadioItem key={entry} value={entry} closeOnClick data-qa-id={`${qaPrefix}-filter-${entry}`}>
                {entry !== 'all' && <CategoryIcon category={entry} />}
                {labels[entry]}
                <span className="ml-auto pl-4 text-muted-foreground tabular-nums">
                  {isResolving ? '–' : entry === 'all' ? total : counts[entry]}
                </span>
              </DropdownMenuRadioItem>
            ))}
          </DropdownMenuRadioGroup>
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
