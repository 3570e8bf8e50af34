/*
 * Renders what stands in for a Marketplace list with nothing to show: one component for an empty
 * list, one for a failed load. The words, icon and button of the empty one follow from whether a
 * handler to clear the filters is passed. The failed one shows the error's own message, and offers
 * another try only when it gets a handler for it.
 */
import { Button, EmptyState } from '@vorn/ui';
import { CircleAlert, PackageOpen, RotateCw, SearchX } from 'lucide-react';

/**
 * With filters on, filteredTitle takes the place of title, and description gives way to a hint
 * about the filters.
 */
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
  /**
   * Used only when onClearFilters is absent. With neither of the two, no button is drawn.
   */
  onBrowse?: () => void;
}

export function MarketplaceEmpty({ list, onClearFilters, onBrowse }: MarketplaceEmptyProps) {
  const { title, description, filteredTitle } = EMPTY_LISTS[list];
  return (
    <EmptyState
      className="border"
      data-qa-id="marketplace-empty"
      icon={onClearFilters ? <SearchX /> : <PackageOpen />}
      title={onClearFilters ? filteredTitle : title}
      description={onClearFilters ? 'Try a different search or clear the current filters.' : description}
    >
      {(onClearFilters ?? onBrowse) && (
        <Button variant="outline" size="sm" onClick={onClearFilters ?? onBrowse}>
          {onClearFilters ? 'Clear filters' : 'Browse Marketplace'}
        </Button>
      )}
    </EmptyState>
  );
}

export const MarketplaceLoadError = ({ error, onRetry }: { error: Error; onRetry?: () => void }) => (
  <EmptyState
    role="alert"
    className="border"
    data-qa-id="marketplace-load-error"
    icon={<CircleAlert />}
    title="Could not load Marketplace"
    description={error.message}
  >
    {onRetry && (
      <Button variant="outline" size="sm" onClick={onRetry}>
        <RotateCw data-icon="inline-start" />
        Try again
      </Button>
    )}
  </EmptyState>
);
