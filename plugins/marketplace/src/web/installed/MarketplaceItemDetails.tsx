/*
 * Lays out the open part of a row, with the description on one side and the places of the item on
 * the other. Each installation becomes a line with its own status, sign-in state and sign-in
 * failure. The panel knows just one current sign-in and one failure, so both are matched here
 * against the item and the workspace of each line. Removal is bound to the item and the
 * installation, while the sign-in callbacks pass through unchanged.
 */
import { TipButton } from '@vorn/ui';
import { Plus } from 'lucide-react';
import type { InstalledItem, MarketplaceItem, MarketplaceTarget, McpStatus } from '../../contracts';
import { ItemMetaLine } from '../filters/ItemMetaLine';
import { installedInLabel, isCatalogItem, isIncludedItem, type ShownItem } from '../model/items';
import { canInstallMore, installationKey } from '../model/installations';
import { AllWorkspacesIcon } from '../PlaceIcon';
import { InstallationLine, type InstallationLineProps } from './InstallationLine';

/**
 * Names a sign-in by item id and workspace. The workspace is undefined for an installation that
 * has none.
 */
interface McpPlace {
  id: string;
  workspaceId?: string | undefined;
}

export interface DetailsProps extends Pick<InstallationLineProps, 'targets' | 'onAuthenticate' | 'onCancelSignIn'> {
  item: ShownItem;
  installations: readonly InstalledItem[];
  targets: readonly MarketplaceTarget[];
  /**
   * Undefined has several causes: the item is no MCP server, the statuses have not loaded, or none
   * is known for this place.
   */
  statusAt: (installation: InstalledItem) => McpStatus | undefined;
  /** Where the person is signing in to an MCP server now. */
  signingIn: McpPlace | undefined;
  /** Where the last sign-in failed, and why. */
  signInFailure: (McpPlace & { reason: string }) | undefined;
  /**
   * Takes a catalog item only, which is why the button stands behind isCatalogItem.
   */
  onAddLocation: (item: MarketplaceItem) => void;
  onRemove: (item: ShownItem, installation: InstalledItem) => void;
}

const headingClass = 'text-xs font-medium text-muted-foreground';

export function MarketplaceItemDetails(props: DetailsProps) {
  const { item, installations, targets, statusAt, signingIn, signInFailure } = props;
  const { onAddLocation, onAuthenticate, onCancelSignIn, onRemove } = props;
  // Both parts must match, and a missing workspace equals only a missing one. A sign-in to
  // "memory" in workspace "two" marks the line of "two" and leaves the global line alone. Without
  // a place the id is undefined and matches no line.
  const isAt = (place: McpPlace | undefined, { workspaceId }: InstalledItem) =>
    place?.id === item.id && place.workspaceId === workspaceId;
  // An included item gets a line of its own, without a way to remove it, ahead of any
  // installations.
  return (
    <div className="grid gap-x-6 gap-y-4 @min-[36rem]/marketplace:grid-cols-[minmax(0,1fr)_18rem]">
      <section>
        <h3 className={headingClass}>About</h3>
        <p className="mt-1.5 mb-2.5 text-pretty wrap-anywhere">{item.description}</p>
        <ItemMetaLine item={item} authorClassName="text-foreground" />
      </section>
      <section>
        <div className="flex h-4 items-center justify-between">
          <h3 className={headingClass}>Installed in</h3>
          {isCatalogItem(item) && canInstallMore(installations, targets) && (
            <TipButton
              aria-label="Add location"
              className="-mr-1.25"
              onClick={() => onAddLocation(item)}
              data-qa-id="marketplace-add-location"
            >
              <Plus />
            </TipButton>
          )}
        </div>
        <ul className="mt-2 *:border-t *:border-border-subtle">
          {isIncludedItem(item) && (
            <li className="flex min-h-9 items-center gap-2 [&_svg]:size-3.5">
              <AllWorkspacesIcon />
              {installedInLabel(item)}
            </li>
          )}
          {installations.map((installation) => (
            <InstallationLine
              key={installationKey(installation)}
              name={item.name}
              installation={installation}
              targets={targets}
              status={statusAt(installation)}
              isSigningIn={isAt(signingIn, installation)}
              signInProblem={isAt(signInFailure, installation) ? signInFailure?.reason : undefined}
              onAuthenticate={onAuthenticate}
              onCancelSignIn={onCancelSignIn}
              onRemove={() => onRemove(item, installation)}
            />
          ))}
        </ul>
      </section>
    </div>
  );
}
