/*
 * Draws the table of installed packages, with a check box, an update mark and an actions button in
 * its rows, and a skeleton with the same header for the time of loading. The caller owns the
 * packages, the selection and the update and remove actions; the table itself keeps just the state
 * of its menu. A click on a row's button passes the package and the button element up to the
 * table, which opens the shared menu there and later calls the caller's handler with that package.
 * Rows reach the shared tooltip through a handle at module level.
 */
import {
  Badge,
  Button,
  Checkbox,
  createTooltipHandle,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  LoadingBars,
  SharedTooltipTrigger,
  SkeletonText,
  TableCell,
  TableHead,
  TableRow,
  Tooltip,
  TooltipContent,
  VirtualTable,
} from '@vorn/ui';
import { CircleArrowUp, Ellipsis, Trash2 } from 'lucide-react';
import { memo, useState } from 'react';
import type { CondaPackage } from '../../contracts';
import { packageSource } from './packageTable';
import type { NewerVersions } from './updates';
import type { PackageSelection } from './useInstalledSelection';

/**
 * The check box, the four named columns and the actions. It must change together with the header
 * cells and the row cells.
 */
const COLUMNS = 6;

/** The words of the header, after the check box. */
const headCells = (
  <>
    <TableHead className="h-9 w-auto text-muted-foreground">Package</TableHead>
    <TableHead className="h-9 w-[19%] text-muted-foreground">Version</TableHead>
    <TableHead className="h-9 w-[13%] text-muted-foreground">Source</TableHead>
    <TableHead className="h-9 w-[18%] text-muted-foreground">Channel</TableHead>
    <TableHead className="h-9 w-10">
      <span className="sr-only">Actions</span>
    </TableHead>
  </>
);

interface InstalledPackagesTableProps {
  packages: readonly CondaPackage[];
  /**
   * Looked up by package name. The first version in an entry is taken as the newest.
   */
  newer: NewerVersions;
  selection: PackageSelection;
  canUpdate: boolean;
  onUpdate: (pkg: CondaPackage) => void;
  onRemove: (pkg: CondaPackage) => void;
}

export function InstalledPackagesTable(props: InstalledPackagesTableProps) {
  const { packages, newer, selection, canUpdate, onUpdate, onRemove } = props;
  // All rows share one menu and one tooltip: a row is drawn in no time.
  const [menu, setMenu] = useState<OpenMenu>();
  // Kept apart from the menu's package and button: closing changes this flag alone, so the button
  // is still known when focus has to return to it.
  const [isMenuOpen, setMenuOpen] = useState(false);
  // The state initializer runs once, so this function stays the same for the life of the table. A
  // new function on each render would defeat the memo of PackageCells and redraw the cells of all
  // visible rows.
  const [openMenu] = useState(() => (next: OpenMenu) => {
    setMenu(next);
    setMenuOpen(true);
  });
  // Needs both the caller's permission and a newer version of the package whose menu was opened
  // last. Before any menu has been opened it is false.
  const canUpdateOne = canUpdate && menu !== undefined && newer.has(menu.pkg.name);
  return (
    <>
      <VirtualTable
        rows={packages}
        columns={COLUMNS}
        aria-label="Installed packages"
        data-qa-id="environments-conda-detail-table"
        headClassName="-top-3 bg-background dark:bg-card"
        head={
          <>
            <TableHead className="h-9 w-8">
              <Checkbox
                aria-label="Select all packages"
                checked={selection.allSelected}
                indeterminate={selection.someSelected}
                onCheckedChange={selection.toggleAll}
                data-qa-id="environments-conda-detail-select-all"
              />
            </TableHead>
            {headCells}
          </>
        }
        renderRow={(pkg, place) => {
          // Selection goes by name, not by object, so it still matches when the list is loaded
          // again with new objects.
          const isSelected = selection.selectedNames.has(pkg.name);
          return (
            <TableRow
              {...place}
              data-state={isSelected ? 'selected' : undefined}
              data-qa-id="environments-conda-detail-row"
              className="group/row h-9"
            >
              <TableCell className="py-1">
                <Checkbox
                  aria-label={`Select ${pkg.name}`}
                  checked={isSelected}
                  onCheckedChange={() => selection.toggle(pkg.name)}
                />
              </TableCell>
              <PackageCells
                pkg={pkg}
                latest={newer.get(pkg.name)?.[0]}
                isMenuOpen={isMenuOpen && menu?.pkg.name === pkg.name}
                onMenu={openMenu}
              />
            </TableRow>
          );
        }}
      />
      <Tooltip handle={tips}>{({ payload }) => <TooltipContent>{payload}</TooltipContent>}</Tooltip>
      <DropdownMenu open={isMenuOpen} onOpenChange={setMenuOpen}>
        <DropdownMenuContent align="end" anchor={menu?.button} finalFocus={() => menu?.button ?? null}>
          <DropdownMenuItem
            disabledReason={canUpdateOne ? undefined : 'This package is already at the latest available version.'}
            onClick={() => menu && onUpdate(menu.pkg)}
          >
            <CircleArrowUp />
            Update…
          </DropdownMenuItem>
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive" onClick={() => menu && onRemove(menu.pkg)}>
            <Trash2 />
            Remove
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
    </>
  );
}

interface OpenMenu {
  pkg: CondaPackage;
  /**
   * The menu is placed at this element, and focus goes back to it on closing.
   */
  button: HTMLButtonElement;
}

/**
 * Created once for the module, so the memoized cells can use it without receiving it as a prop.
 * The triggers supply their text as payload, and the one Tooltip in the table shows it.
 */
const tips = createTooltipHandle<string>();

interface PackageCellsProps {
  pkg: CondaPackage;
  /** The newest version, when it is not installed. */
  latest: string | undefined;
  /**
   * True for the row whose menu is open, so opening or closing a menu changes this prop for the
   * rows concerned and leaves the others memoized. It also sets aria-expanded, which keeps the
   * button visible after the pointer has left the row.
   */
  isMenuOpen: boolean;
  /**
   * Must keep its identity between renders, or the memo has no effect.
   */
  onMenu: (menu: OpenMenu) => void;
}

/** Not drawn anew for each letter of a search. */
const PackageCells = memo(function PackageCells({ pkg, latest, isMenuOpen, onMenu }: PackageCellsProps) {
  // The memo compares pkg by reference. Filtering and sorting pass the same objects on, so a row
  // that stays in view during a search keeps its cells.
  const { name, version, channel } = pkg;
  // Derived from the channel, and decides both the look of the badge and the words of its tooltip.
  const source = packageSource(pkg);
  // Built for every package but used just where latest is defined. With 1.24 installed and 2.1 as
  // latest it reads "Update available: 1.24 → 2.1", both as tooltip and as the label of the icon.
  const updateText = `Update available: ${version} → ${latest}`;
  return (
    <>
      <TableCell className="truncate py-1 font-medium" title={name}>
        {name}
      </TableCell>
      <TableCell className="py-1 tabular-nums">
        <span className="flex items-center gap-1.5">
          <span className="truncate">{version}</span>
          {latest !== undefined && (
            <SharedTooltipTrigger
              handle={tips}
              payload={updateText}
              render={<span role="img" aria-label={updateText} className="inline-flex text-info" />}
              data-qa-id="environments-conda-detail-upgrade-badge"
            >
              <CircleArrowUp />
            </SharedTooltipTrigger>
          )}
        </span>
      </TableCell>
      <TableCell className="py-1">
        <SharedTooltipTrigger
          handle={tips}
          payload={source === 'pip' ? 'Installed with pip (PyPI)' : `Channel: ${channel}`}
          render={<Badge variant={source === 'pip' ? 'outline' : 'secondary'} className="font-normal" />}
          data-qa-id="environments-conda-detail-source"
        >
          {source}
        </SharedTooltipTrigger>
      </TableCell>
      <TableCell className="truncate py-1 text-muted-foreground" data-qa-id="environments-conda-detail-channel">
        {channel}
      </TableCell>
      <TableCell className="py-1">
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={`Actions for ${name}`}
          aria-haspopup="menu"
          aria-expanded={isMenuOpen}
          onClick={({ currentTarget }) => onMenu({ pkg, button: currentTarget as HTMLButtonElement })}
          data-qa-id="environments-conda-detail-row-actions"
          className="opacity-0 group-hover/row:opacity-100 focus-visible:opacity-100 aria-expanded:opacity-100"
        >
          <Ellipsis />
        </Button>
      </TableCell>
    </>
  );
});

/**
 * Uses the header cells of the real table, so the column widths agree when the packages arrive.
 * The numbers in the body are the React keys of the five placeholder rows and must stay distinct.
 */
export const PackagesTableSkeleton = () => (
  <LoadingBars label="Loading packages" data-qa-id="environments-conda-detail-loading">
    <table className="w-full table-fixed">
      <thead>
        <tr className="border-b">
          <TableHead className="h-9 w-8" />
          {headCells}
        </tr>
      </thead>
      <tbody>
        {[40, 56, 32, 48, 44].map((width) => (
          <tr key={width} className="h-9 border-b">
            <td />
            <td className="px-2">
              <SkeletonText className="w-1/2" />
            </td>
            <td className="px-2">
              <SkeletonText className="w-12" />
            </td>
            <td className="px-2">
              <SkeletonText className="w-12" />
            </td>
            <td className="px-2">
              <SkeletonText className="w-16" />
            </td>
            <td />
          </tr>
        ))}
      </tbody>
    </table>
  </LoadingBars>
);
