/*
 * Shows the installed items, with the catalog dialog over them and the install dialog inside that
 * one. The page owns the listing query, the search text and the chosen item, and hands them down,
 * so panel and catalogs work on the same data. Browsing opens the catalog, choosing an item there
 * or in the panel sets the subject of the install dialog, and a finished installation closes the
 * catalog and points the panel at the new row.
 */
import { useTrackEvent } from '@vorn/kernel/react';
import { Alert, AlertDescription, AlertTitle, Button, mergeClasses, SettingsSectionHeading, useDialog } from '@vorn/ui';
import { Plus, RefreshCw } from 'lucide-react';
import { useCallback, useState } from 'react';
import { type MarketplaceItem, MARKETPLACE_TELEMETRY_EVENTS } from '../../contracts';
import { MarketplaceCatalogDialog } from '../catalog/MarketplaceCatalogDialog';
import { MarketplaceInstallDialog } from '../install/MarketplaceInstallDialog';
import { InstalledPanel } from '../installed/InstalledPanel';
import { itemKey } from '../model/items';
import { useMarketplaceListing, useMarketplaceMutation } from '../queries/marketplaceQueries';
import { useActiveWorkspaceId } from '../queries/windowHooks';

/** Settings → Agent Behavior: what is installed, and the catalog over it. */
export function MarketplacePage() {
  const workspaceId = useActiveWorkspaceId();
  // Without an active workspace the key is left out. The listing and the refresh get the same
  // input.
  const input = workspaceId === undefined ? {} : { workspaceId };
  const { data: listing, error, refetch } = useMarketplaceListing(input);
  const refresh = useMarketplaceMutation('refresh');
  const track = useTrackEvent();
  // Shared by the panel and the catalog, so words typed in one are still there in the other.
  const [search, setSearch] = useState('');
  const [isBrowsing, setBrowsing] = useState(false);
  // An object instead of the bare key: installing the same item twice sets a new object, which
  // React takes as a change, while an equal string would be none.
  const [revealed, setRevealed] = useState<{ key: string }>();
  const installing = useDialog<MarketplaceItem>();

  // Opening the catalog is what gets tracked, from the Add button as well as from the panel.
  const browse = useCallback(() => {
    setBrowsing(true);
    track(MARKETPLACE_TELEMETRY_EVENTS.tabViewed);
  }, [track]);
  const retry = useCallback(() => void refetch(), [refetch]);
  // The key has to be built like the row keys of installed items, which is why it comes from
  // itemKey.
  const showInstalled = (item: MarketplaceItem) => {
    setRevealed({ key: itemKey(item) });
    setBrowsing(false);
  };

  const chosen = installing.subject;
  // Compares type and id, since an agent and a server could share an id. With nothing chosen the
  // type is compared with undefined, so nothing matches.
  const isChosen = ({ type, id }: Pick<MarketplaceItem, 'type' | 'id'>) => type === chosen?.type && id === chosen.id;
  // Errors in the listing appear above the list and do not replace it. The install dialog looks
  // its item up in the current listing, so a refresh reaches it, and keeps the chosen one if the
  // item is gone from there. Its key makes React start it afresh for another item, so no input
  // carries over.
  return (
    <div className="@container/marketplace grid gap-4" data-qa-id="marketplace-page">
      <SettingsSectionHeading
        actions={
          <>
            <Button
              variant="outline"
              size="sm"
              disabled={refresh.isPending || !listing}
              onClick={() => refresh.mutate(input)}
              data-qa-id="marketplace-refresh"
            >
              <RefreshCw data-icon="inline-start" className={mergeClasses(refresh.isPending && 'animate-spin')} />
              Refresh
            </Button>
            <Button size="sm" onClick={browse} data-qa-id="marketplace-add">
              <Plus data-icon="inline-start" />
              Add
            </Button>
          </>
        }
      />
      {listing && listing.errors.length > 0 && (
        <Alert>
          <AlertTitle>{listing.stale ? 'Using saved catalog' : 'Catalog partially available'}</AlertTitle>
          <AlertDescription>
            {listing.stale
              ? 'Showing the last saved Marketplace catalog because Vorn Marketplace is unavailable.'
              : 'Some Marketplace items could not be loaded.'}
          </AlertDescription>
        </Alert>
      )}
      {refresh.error && (
        <Alert variant="destructive">
          <AlertTitle>Could not refresh Marketplace</AlertTitle>
          <AlertDescription>{refresh.error.message}</AlertDescription>
        </Alert>
      )}
      <InstalledPanel
        listing={listing}
        error={error}
        onRetry={retry}
        workspaceId={workspaceId}
        search={search}
        onSearchChange={setSearch}
        isCovered={isBrowsing}
        onBrowse={browse}
        onInstall={installing.show}
        revealed={revealed}
      />
      <MarketplaceCatalogDialog
        isOpen={isBrowsing}
        onClose={() => setBrowsing(false)}
        listing={listing}
        error={error}
        search={search}
        onSearchChange={setSearch}
        onInstall={installing.show}
      >
        {chosen && (
          <MarketplaceInstallDialog
            key={itemKey(chosen)}
            item={listing?.items.find(isChosen) ?? chosen}
            installations={listing?.installed.filter(isChosen) ?? []}
            targets={listing?.targets ?? []}
            activeWorkspaceId={workspaceId}
            frame={installing.frame}
            onInstalled={showInstalled}
          />
        )}
      </MarketplaceCatalogDialog>
    </div>
  );
}
