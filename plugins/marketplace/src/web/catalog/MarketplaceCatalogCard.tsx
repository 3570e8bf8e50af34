/*
 * Draws one catalog item as a card with its type, name, description, meta line and install button.
 * What canInstallMore says of the installations and targets decides whether the card and its
 * button act, and both hand the item to the same onInstall. If the item is installed somewhere, a
 * badge with a tooltip lists the places. The card holds no state of its own and is memoised, so a
 * long catalog is not drawn again for props that stayed the same.
 */
import { Badge, Button, mergeClasses, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { Plus } from 'lucide-react';
import { memo, type MouseEvent } from 'react';
import type { InstalledItem, MarketplaceItem, MarketplaceTarget } from '../../contracts';
import { ItemTypeIcon } from '../filters/icons';
import { ItemMetaLine } from '../filters/ItemMetaLine';
import { canInstallMore, installationKey, locationLabel } from '../model/installations';
import { InstallationIcon } from '../PlaceIcon';

interface MarketplaceCatalogCardProps {
  item: MarketplaceItem;
  /**
   * Those of this item. A single one is enough to bring up the badge, even while more installs are
   * possible.
   */
  installations: readonly InstalledItem[];
  targets: readonly MarketplaceTarget[];
  /**
   * Should stay the same function between renders, or memo saves nothing.
   */
  onInstall: (item: MarketplaceItem) => void;
}

/** One item of the catalog: whether it is installed, and the way to install it. */
export const MarketplaceCatalogCard = memo(function MarketplaceCatalogCard(props: MarketplaceCatalogCardProps) {
  const { item, installations, targets, onInstall } = props;
  // Governs both ways to install, the press on the card and the button, so that the two agree.
  const isPossible = canInstallMore(installations, targets);
  // What stands on the card is pressed for its own sake.
  const press = ({ target }: MouseEvent) => {
    // A press on the install button also bubbles up to the article. There closest finds the button
    // and nothing more happens, so onInstall runs once, not twice. The badge is a button as well,
    // so pressing it installs nothing. The test is for Element and not HTMLElement, because the
    // press may land on an SVG icon.
    if (isPossible && target instanceof Element && !target.closest('button, a')) onInstall(item);
  };
  return (
    <article
      aria-label={item.name}
      onClick={press}
      className={mergeClasses(
        'group/card grid gap-2 rounded-lg border p-3 transition-colors focus-within:border-pane-hairline hover:on-tint hover:border-pane-hairline hover:bg-state-hover',
        isPossible && 'cursor-pointer',
      )}
      data-qa-id="marketplace-card"
    >
      <div className="flex h-control-xs items-center gap-2">
        <ItemTypeIcon type={item.type} isAlone className="mr-0.5 size-4" />
        <h3 className="truncate font-medium">{item.name}</h3>
        {installations.length > 0 && <InstalledBadge installations={installations} targets={targets} />}
        <InstallButton name={item.name} isPossible={isPossible} onClick={() => onInstall(item)} />
      </div>
      <p className="line-clamp-2 min-h-[2lh] leading-snug text-pretty text-muted-foreground">{item.description}</p>
      <ItemMetaLine item={item} categoryClassName="ml-auto bg-transparent px-0 text-muted-foreground" />
    </article>
  );
});

/**
 * With closeOnClick off, a press on the badge leaves the list of places open. The badge is
 * rendered as a real button, so that it can be reached by keyboard and is left out by the card's
 * own press handler.
 */
const InstalledBadge = ({ installations, targets }: Pick<MarketplaceCatalogCardProps, 'installations' | 'targets'>) => (
  <Tooltip>
    <TooltipTrigger
      closeOnClick={false}
      render={<Badge variant="secondary" render={<button type="button" />} className="font-normal" />}
    >
      Installed
    </TooltipTrigger>
    <TooltipContent side="bottom" align="end" className="grid w-64 gap-1">
      <span className="font-medium">Installed in</span>
      {installations.map((installation) => (
        <span key={installationKey(installation)} className="flex items-center gap-1.5 [&_svg]:size-3">
          <InstallationIcon installation={installation} targets={targets} />
          <span className="truncate">{locationLabel(installation, targets)}</span>
        </span>
      ))}
    </TooltipContent>
  </Tooltip>
);

/** Unseen until the card is pointed at or reached by keyboard, but always in its place. */
const InstallButton = ({ name, isPossible, onClick }: { name: string; isPossible: boolean; onClick: () => void }) => (
  <Tooltip>
    <TooltipTrigger
      render={
        <Button
          variant="outline"
          size="icon-xs"
          disabled={!isPossible}
          focusableWhenDisabled
          aria-label={isPossible ? `Install ${name}` : 'Installed everywhere'}
          onClick={onClick}
          data-qa-id="marketplace-card-install"
          className="ml-auto opacity-0 transition-opacity group-focus-within/card:opacity-100 group-hover/card:opacity-100 data-disabled:group-focus-within/card:opacity-50 data-disabled:group-hover/card:opacity-50 [@media(hover:none)]:opacity-100"
        />
      }
    >
      <Plus />
    </TooltipTrigger>
    <TooltipContent>{isPossible ? 'Install' : 'Installed everywhere'}</TooltipContent>
  </Tooltip>
);
