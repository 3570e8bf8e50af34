import {
  Badge,
  Button,
  Checkbox,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  LoadingBars,
  SkeletonText,
  TableCell,
  TableHead,
  TableRow,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
  VirtualTable,
} from '@vorn/ui';
import { CircleArrowUp, Ellipsis, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CondaPackage } from '../../contracts';

import type { PackageSelection } from './useInstalledSelection';
import { packageSource } from './packageTable';
import type { NewerVersions } from './updates';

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
  newer: NewerVersions;
  selection: PackageSelection;
  canUpdate: boolean;
  onUpdate: (pkg: CondaPackage) => void;
  onRemove: (pkg: CondaPackage) => void;
}

export function InstalledPackagesTable({ packages, selection, ...row }: InstalledPackagesTableProps) {
  return (
    <VirtualTable
      rows={packages}
      getKey={({ name }) => name}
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
            <PackageCells pkg={pkg} {...row} />
          </TableRow>
        );
      }}
    />
  );
}

type PackageCellsProps = Omit<InstalledPackagesTableProps, 'packages' | 'selection'> & { pkg: CondaPackage };

function PackageCells({ pkg, newer, canUpdate, onUpdate, onRemove }: PackageCellsProps) {
  const { name, version, channel } = pkg;
  const latest = newer.get(name)?.[0];
  const source = packageSource(pkg);
  return (
    <>
      <TableCell className="truncate py-1 font-medium" title={name}>
        {name}
      </TableCell>
      <TableCell className="py-1 tabular-nums">
        <span className="flex items-center gap-1.5">
          <span className="truncate">{version}</span>
          {latest !== undefined && (
            <Hint text={`Update available: ${version} → ${latest}`}>
              <CircleArrowUp
                role="img"
                aria-label={`Update available: ${version} → ${latest}`}
                data-qa-id="environments-conda-detail-upgrade-badge"
                className="text-info"
              />
            </Hint>
          )}
        </span>
      </TableCell>
      <TableCell className="py-1">
        <Hint text={source === 'pip' ? 'Installed with pip (PyPI)' : `Channel: ${channel}`}>
          <Badge
            variant={source === 'pip' ? 'outline' : 'secondary'}
            data-qa-id="environments-conda-detail-source"
            className="font-normal"
          >
            {source}
          </Badge>
        </Hint>
      </TableCell>
      <TableCell className="truncate py-1 text-muted-foreground" data-qa-id="environments-conda-detail-channel">
        {channel}
      </TableCell>
      <TableCell className="py-1">
        <DropdownMenu>
          <DropdownMenuTrigger
            render={
              <Button
                variant="ghost"
                size="icon-xs"
                aria-label={`Actions for ${name}`}
                data-qa-id="environments-conda-detail-row-actions"
                className="opacity-0 group-hover/row:opacity-100 focus-visible:opacity-100 data-popup-open:opacity-100"
              />
            }
          >
            <Ellipsis />
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            <DropdownMenuItem
              disabled={latest === undefined || !canUpdate}
              title={
                latest === undefined || !canUpdate
                  ? 'This package is already at the latest available version.'
                  : undefined
              }
              onClick={() => onUpdate(pkg)}
            >
              <CircleArrowUp />
              Update…
            </DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuItem variant="destructive" onClick={() => onRemove(pkg)}>
              <Trash2 />
              Remove
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      </TableCell>
    </>
  );
}

const Hint = ({ text, children }: { text: string; children: ReactNode }) => (
  <Tooltip>
    <TooltipTrigger render={<span className="inline-flex" />}>{children}</TooltipTrigger>
    <TooltipContent>{text}</TooltipContent>
  </Tooltip>
);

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
