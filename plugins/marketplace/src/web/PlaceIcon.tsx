/*
 * Shows where an item is installed: a globe for the global scope, otherwise a folder that can take
 * the workspace's colour.
 */
import { normalizeIdentityColor } from '@vorn/plugin-work-sessions/contracts';
import { Folder, Globe } from 'lucide-react';
import type { InstalledItem, MarketplaceTarget } from '../contracts';

export const AllWorkspacesIcon = () => <Globe className="flex-none text-muted-foreground" />;

/** A workspace in its colour, if it has one. */
export const WorkspaceIcon = ({ target }: { target?: MarketplaceTarget | undefined }) => (
  <Folder
    className="flex-none text-muted-foreground"
    style={{ color: normalizeIdentityColor(target?.color) ?? undefined }}
  />
);

interface InstallationIconProps {
  installation: InstalledItem;
  targets: readonly MarketplaceTarget[];
}

/**
 * The workspace may be absent from the targets. Then find gives undefined, which WorkspaceIcon
 * accepts, so a folder is still drawn.
 */
export const InstallationIcon = ({ installation, targets }: InstallationIconProps) =>
  installation.scope === 'global' ? (
    <AllWorkspacesIcon />
  ) : (
    <WorkspaceIcon target={targets.find(({ id }) => id === installation.workspaceId)} />
  );
