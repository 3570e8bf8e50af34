/*
 * Renders the heading above a single environment, with its label, its folder, a way back and the
 * actions that the caller passes in. The loaded page and the pending view share it, so the top
 * keeps its shape when the data arrives. The pending view knows just the prefix, so it derives a
 * label from that with an empty name and puts a disabled button and skeletons where the real
 * controls and rows will be.
 */
import { Button, SettingsSectionHeading, TipButton, useSettingsBreadcrumbs } from '@vorn/ui';
import { ArrowLeft, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import { environmentLabel } from '../data/environmentNames';
import { EnvironmentsToolbarPlaceholder } from './EnvironmentsLoading';
import { PackagesTableSkeleton } from '../packages/PackagesTable';

interface DetailHeaderProps {
  label: string;
  prefix: string;
  onBack: () => void;
  /**
   * Required, so each caller has to decide what the header offers, even while nothing can be done
   * yet.
   */
  actions: ReactNode;
  children?: ReactNode;
}

/** Names the environment in the settings' breadcrumbs, whose section leads back to the list. */
export function DetailHeader({ label, prefix, onBack, actions, children }: DetailHeaderProps) {
  // The breadcrumb and the arrow button share `onBack`, so both ways back do the same.
  useSettingsBreadcrumbs([{ label }], { onSectionSelect: onBack });
  return (
    <SettingsSectionHeading
      title={<span data-qa-id="environments-conda-detail-name">{label}</span>}
      description={
        <span title={prefix} data-qa-id="environments-conda-detail-prefix" className="block truncate">
          {prefix}
        </span>
      }
      leading={
        <TipButton aria-label="Back to environments" onClick={onBack} data-qa-id="environments-conda-detail-back">
          <ArrowLeft />
        </TipButton>
      }
      actions={actions}
    >
      {children}
    </SettingsSectionHeading>
  );
}

/** An environment of which only the folder is known so far. */
export const EnvironmentDetailPending = ({ prefix, onBack }: { prefix: string; onBack: () => void }) => (
  <div data-qa-id="environments-conda-detail-pending" className="grid gap-2">
    <DetailHeader
      label={environmentLabel({ name: '', prefix })}
      prefix={prefix}
      onBack={onBack}
      actions={
        <Button size="sm" disabled>
          <Plus data-icon="inline-start" />
          Add packages
        </Button>
      }
    />
    <div aria-hidden>
      <EnvironmentsToolbarPlaceholder />
    </div>
    <PackagesTableSkeleton />
  </div>
);
