/*
 * Adds conda details to the agent's permission requests. One component lays out what a conda tool
 * call would do, as labelled rows and warnings; the other looks at a shell command for packages
 * installed from a file. Both take the same request and render nothing when there is nothing to
 * tell.
 */
import type { RendererPermissionRequest } from '@vorn/plugin-chat/contracts';
import { CircleAlert, TriangleAlert } from 'lucide-react';
import { commandOf, condaPermissionSummary } from './condaPermissions';
import { localPackageFileWarning } from './localPackageFile';

interface DetailProps {
  request: RendererPermissionRequest;
}

/** What a conda tool would do. */
export function CondaPermissionSummary({ request: { permission, args } }: DetailProps) {
  const summary = condaPermissionSummary(permission, args);
  if (!summary) return null;
  const { environment, cloneDestination, packages, channels, channelsUnspecified, warnings } = summary;
  // Rows without a value drop out. For a plain install the first row reads Environment and the
  // second is gone; for a clone the first becomes Clone from, with the destination below it. An
  // empty package list joins to an empty string and so drops out as well.
  const rows = [
    [cloneDestination === undefined ? 'Environment' : 'Clone from', environment],
    ['New environment', cloneDestination],
    ['Packages', packages.join(', ')],
    ['Channels', channelsUnspecified ? 'not specified (uses your configured channels)' : channels.join(', ')],
  ].filter(([, value]) => value);
  // Warnings alone are enough to show the summary, without the list.
  if (rows.length === 0 && warnings.length === 0) return null;
  return (
    <div data-qa-id="conda-permission-summary" className="grid gap-2">
      {rows.length > 0 && (
        <dl className="grid grid-cols-[max-content_1fr] gap-x-4 gap-y-1 rounded-md border px-3 py-2 @max-[16rem]:grid-cols-1">
          {rows.map(([label, value]) => (
            <div key={label} className="contents">
              <dt className="text-muted-foreground">{label}</dt>
              <dd className="min-w-0 wrap-anywhere">{value}</dd>
            </div>
          ))}
        </dl>
      )}
      {warnings.map((warning) => (
        <p key={warning} className="flex gap-2 text-warning">
          <TriangleAlert className="mt-0.75 shrink-0" />
          {warning}
        </p>
      ))}
    </div>
  );
}

/** Warns of a shell command that installs a package from a file. */
export function CondaLocalFileWarning({ request }: DetailProps) {
  const warning = localPackageFileWarning(commandOf(request));
  return warning ? (
    <p
      role="alert"
      data-qa-id="conda-local-file-warning"
      className="flex gap-2 rounded-md bg-destructive-surface px-3 py-2 text-destructive"
    >
      <CircleAlert className="mt-0.75 shrink-0" />
      {warning}
    </p>
  ) : null;
}
