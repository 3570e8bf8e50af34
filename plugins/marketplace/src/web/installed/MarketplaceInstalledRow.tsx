/*
 * Draws one installed item as a collapsible row, with a header that sums up its state and place
 * and the full details beneath. The row does not keep its own open state: a toggle reports the
 * key, and the parent answers with a new isOpen. All props besides those for the row and its
 * toggling pass through to the details, and the header borrows the status lookup and the targets
 * from them.
 */
import { Collapsible, CollapsibleContent, mergeClasses, SettingsFold, SettingsRow } from '@vorn/ui';
import { CircleAlert } from 'lucide-react';
import { memo } from 'react';
import type { McpStatus } from '../../contracts';
import { ItemTypeIcon } from '../filters/icons';
import { firstSentence, installedInLabel, isIncludedItem } from '../model/items';
import { locationLabel } from '../model/installations';
import type { MarketplaceRow } from '../model/rows';
import { AllWorkspacesIcon, InstallationIcon } from '../PlaceIcon';
import { type DetailsProps, MarketplaceItemDetails } from './MarketplaceItemDetails';

/**
 * The item and its installations are left out because the row already carries both.
 */
interface MarketplaceInstalledRowProps extends Omit<DetailsProps, 'item' | 'installations'> {
  row: MarketplaceRow;
  isOpen: boolean;
  onToggle: (key: string) => void;
}

/** One item: what it is, whether it needs the person, where it is installed. It opens to its details. */
export const MarketplaceInstalledRow = memo(function MarketplaceInstalledRow({
  row,
  isOpen,
  onToggle,
  ...details
}: MarketplaceInstalledRowProps) {
  // The key also goes onto the element as data-marketplace-row, by which useOpenRows finds the row
  // to scroll to it and focus it.
  const { item, installations, key } = row;
  // Shared by the trigger and the toggle. The toggle is out of the tab order, so the keyboard does
  // not stop twice for the same action.
  const label = `Toggle ${item.name} details`;
  return (
    <Collapsible
      open={isOpen}
      onOpenChange={() => onToggle(key)}
      data-marketplace-row={key}
      data-qa-id="marketplace-installed-row"
    >
      <SettingsRow.Row className={mergeClasses('rounded-t-[inherit]', !isOpen && 'rounded-b-[inherit]')}>
        <SettingsRow.Trigger aria-label={label} className="gap-3">
          <ItemTypeIcon type={item.type} className="mx-px size-4" />
          <SettingsRow.Content>
            <SettingsRow.Title>{item.name}</SettingsRow.Title>
            <SettingsRow.Description>{firstSentence(item.description)}</SettingsRow.Description>
          </SettingsRow.Content>
        </SettingsRow.Trigger>
        <span className="relative z-10 pointer-events-none flex-none whitespace-nowrap @min-[36rem]/marketplace:w-[9em]">
          <StateSummary
            statuses={installations.map((installation) => details.statusAt(installation))}
            isServer={item.type === 'mcp'}
          />
        </span>
        <span className="relative z-10 pointer-events-none hidden w-[9em] flex-none items-center gap-1.5 text-muted-foreground @min-[36rem]/marketplace:flex [&_svg]:size-3.5">
          <PlaceSummary row={row} targets={details.targets} />
        </span>
        <SettingsRow.Actions className="-mr-1.75 pl-0">
          <SettingsRow.Toggle label={label} open={isOpen} tabIndex={-1} className="text-muted-foreground" />
        </SettingsRow.Actions>
      </SettingsRow.Row>
      <CollapsibleContent className="rounded-b-[inherit]">
        <SettingsFold>
          <MarketplaceItemDetails {...details} item={item} installations={installations} />
        </SettingsFold>
      </CollapsibleContent>
    </Collapsible>
  );
});

/** The most urgent state of all places; a server that works needs no word. */
const SUMMARIES: readonly { status: McpStatus['status']; text: string; className: string }[] = [
  { status: 'failed', text: 'Needs attention', className: 'text-destructive' },
  { status: 'needs_client_registration', text: 'Requires setup', className: 'text-destructive' },
  { status: 'needs_auth', text: 'Needs sign-in', className: 'text-warning' },
  { status: 'disabled', text: 'Disabled', className: 'text-muted-foreground' },
];

interface StateSummaryProps {
  /**
   * One entry for each installation, undefined where no status is known.
   */
  statuses: readonly (McpStatus | undefined)[];
  isServer: boolean;
}

function StateSummary({ statuses, isServer }: StateSummaryProps) {
  // Walks the table, not the statuses, so the order of the table decides what is urgent: a server
  // that is disabled in one place and needs_auth in another reads "Needs sign-in". An item without
  // installations has an empty list and does not count as starting.
  const summary = SUMMARIES.find(({ status }) => statuses.some((one) => one?.status === status));
  // Until it has started for the first time, it has no status.
  if (!summary && isServer && statuses.includes(undefined)) {
    return <span className="text-muted-foreground">Starting…</span>;
  }
  // Draws nothing if no status is in the table, as for a server that is connected everywhere.
  // Disabled is a choice and no problem, so it goes without the warning icon.
  return (
    summary && (
      <span className={mergeClasses('flex items-center gap-1.5', summary.className)}>
        {summary.status !== 'disabled' && <CircleAlert className="size-3.5 flex-none" />}
        {summary.text}
      </span>
    )
  );
}

function PlaceSummary({
  row: { item, installations },
  targets,
}: Pick<MarketplaceInstalledRowProps, 'row' | 'targets'>) {
  const [first] = installations;
  // An included item reads as such even if it has installations besides. With neither, the icon
  // stands alone, since false renders as nothing.
  if (isIncludedItem(item) || !first) {
    return (
      <>
        <AllWorkspacesIcon />
        <span className="truncate">{isIncludedItem(item) && installedInLabel(item)}</span>
      </>
    );
  }
  // Several places are counted, as in "3 places", and the icon is then that of the first one.
  return (
    <>
      <InstallationIcon installation={first} targets={targets} />
      <span className="truncate">
        {installations.length === 1 ? locationLabel(first, targets) : `${installations.length} places`}
      </span>
    </>
  );
}
