import { Button, Empty, EmptyContent, EmptyDescription, EmptyHeader, EmptyIcon, EmptyTitle } from '@vorn/ui';
import { CircleAlert, PackageOpen, RotateCw, SearchX } from 'lucide-react';

const EMPTY_LISTS = {
  installed: {
    title: 'No items installed',
    description: 'Browse the Marketplace to add items.',
    filteredTitle: 'No matching installed items',
  },
  catalog: {
    title: 'No items available',
    description: 'Refresh the catalog to check for newly available items.',
    filteredTitle: 'No matching Marketplace items',
  },
};

interface MarketplaceEmptyProps {
  list: keyof typeof EMPTY_LISTS;
  /** When the list is empty because of filters. */
  onClearFilters: (() => void) | undefined;
  onBrowse?: () => void;
}

export function MarketplaceEmpty({ list, onClearFilters, onBrowse }: MarketplaceEmptyProps) {
  const { title, description, filteredTitle } = EMPTY_LISTS[list];
  return (
    <Empty className="border" data-qa-id="marketplace-empty">
      <EmptyHeader>
        <EmptyIcon variant="icon">{onClearFilters ? <SearchX /> : <PackageOpen />}</EmptyIcon>
        <EmptyTitle>{onClearFilters ? filteredTitle : title}</EmptyTitle>
        <EmptyDescription>
          {onClearFilters ? 'Try a different search or clear the current filters.' : description}
        </EmptyDescription>
      </EmptyHeader>
      {(onClearFilters ?? onBrowse) && (
        <EmptyContent>
          <Button variant="outline" size="sm" onClick={onClearFilters ?? onBrowse}>
            {onClearFilters ? 'Clear filters' : 'Browse Marketplace'}
          </Button>
        </EmptyContent>
      )}
    </Empty>
  );
}

export const MarketplaceLoadError = ({ error, onRetry }: { error: Error; onRetry?: () => void }) => (
  <Empty role="alert" className="border" data-qa-id="marketplace-load-error">
    <EmptyHeader>
      <EmptyIcon variant="icon">
        <CircleAlert />
      </EmptyIcon>
      <EmptyTitle>Could not load Marketplace</EmptyTitle>
      <EmptyDescription>{error.message}</EmptyDescription>
    </EmptyHeader>
    {onRetry && (
      <EmptyContent>
        <Button variant="outline" size="sm" onClick={onRetry}>
          <RotateCw data-icon="inline-start" />
          Try again
        </Button>
      </EmptyContent>
    )}
  </Empty>
);
