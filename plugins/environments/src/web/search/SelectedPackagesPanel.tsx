/*
 * Lists the chosen packages with their versions and a button to remove each, above whatever the
 * parent passes in about the effect of the choice. It reads and changes the same selection object
 * as the search table, so removing a package here also unticks its row there.
 */
import { TipButton } from '@vorn/ui';
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import type { PackageSelection } from './packageSelection';

/**
 * Count is shown whenever it is not undefined, so 0 appears as a number.
 */
interface PanelSectionHeaderProps {
  id?: string;
  children: ReactNode;
  count?: number | undefined;
  countQaId?: string;
  action?: ReactNode;
}

/**
 * The id sits on the inner span, so an element labelled by it takes the title without the count.
 * The action is pushed to the right edge.
 */
export const PanelSectionHeader = ({ id, children, count, countQaId, action }: PanelSectionHeaderProps) => (
  <div className="flex min-h-control-xs items-center gap-2">
    <h3 className="font-medium">
      <span id={id}>{children}</span>
      {count !== undefined && (
        <span data-qa-id={countQaId} className="ml-2 font-normal text-muted-foreground tabular-nums">
          {count}
        </span>
      )}
    </h3>
    <div className="ml-auto">{action}</div>
  </div>
);

interface SelectedPackagesPanelProps {
  selection: PackageSelection;
  qaPrefix: string;
  /** What the choice brings about. */
  children?: ReactNode;
}

/**
 * Names serve as keys, which relies on the selection holding a package at most once; toggling
 * keeps to that by removing a name that is already there. A null version reads as latest.
 */
export const SelectedPackagesPanel = ({ selection, qaPrefix, children }: SelectedPackagesPanelProps) => (
  <section aria-label="Selected packages" className="grid content-start gap-4">
    <div className="grid gap-1">
      <PanelSectionHeader count={selection.selected.length} countQaId={`${qaPrefix}-selected-count`}>
        Selected packages
      </PanelSectionHeader>
      <ul data-qa-id={`${qaPrefix}-selected-list`} className="divide-y divide-border-subtle">
        {selection.selected.map(({ name, version }) => (
          <li key={name} data-qa-id={`${qaPrefix}-selected-item`} className="flex h-8 items-center gap-2">
            <span title={name} className="mr-auto truncate">
              {name}
            </span>
            <span className="text-muted-foreground tabular-nums">{version ?? 'latest'}</span>
            <TipButton aria-label={`Remove ${name}`} onClick={() => selection.remove(name)}>
              <X />
            </TipButton>
          </li>
        ))}
      </ul>
    </div>
    {children}
  </section>
);
