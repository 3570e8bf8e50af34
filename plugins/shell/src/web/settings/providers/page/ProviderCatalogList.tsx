/*
 * Draws a catalog of AI providers as a virtual list whose rows hold up to two of them. The flat
 * array is cut into rows by index, and a click on an entry hands its provider to onChoose. An
 * entry is disabled when the whole list is, or when its provider is marked unsupported; the second
 * case shows NOT_YET where the arrow would be. The query filters nothing here: it sends the list
 * back to its top and chooses the height limit.
 */
import type { AiProviderInfo } from '@vorn/plugin-core/contracts';
import { Button, mergeClasses, ProviderLogo, VirtualList, type VirtualListHandle } from '@vorn/ui';
import { ArrowRight, Box } from 'lucide-react';
import { useLayoutEffect, useRef } from 'react';

/** Beside what the agent cannot use. */
export const NOT_YET = 'Not supported yet';

/**
 * Goes with sm:grid-cols-2 in renderRow. Below that breakpoint the two entries of a row stand
 * under each other, so the row outgrows ROW_HEIGHT, which is only an estimate.
 */
const COLUMNS = 2;
const ROW_HEIGHT = 34;

interface ProviderCatalogListProps {
  providers: readonly AiProviderInfo[];
  /** What was searched for; a new search begins at the top. */
  query: string;
  disabled: boolean;
  onChoose: (provider: AiProviderInfo) => void;
}

const ProviderCatalogItem = ({
  provider,
  disabled,
  onChoose,
}: Omit<ProviderCatalogListProps, 'providers' | 'query'> & { provider: AiProviderInfo }) => (
  <Button
    variant="ghost"
    disabled={disabled || provider.unsupported}
    title={provider.description ?? provider.name}
    className="group/provider justify-start px-2.5 font-normal"
    onClick={() => onChoose(provider)}
  >
    <ProviderLogo
      provider={provider.id}
      variant="color"
      size={16}
      fallback={<Box className="size-4 text-muted-foreground" />}
    />
    <span className="truncate">{provider.name}</span>
    {provider.unsupported ? (
      <span className="ml-auto text-xs text-muted-foreground">{NOT_YET}</span>
    ) : (
      <ArrowRight className="ml-auto text-muted-foreground opacity-0 group-hover/provider:opacity-100 group-focus-visible/provider:opacity-100" />
    )}
  </Button>
);

export function ProviderCatalogList({ providers, query, ...item }: ProviderCatalogListProps) {
  const list = useRef<VirtualListHandle>(null);
  // A layout effect runs before the browser paints, so new results are not seen at the old scroll
  // offset first.
  useLayoutEffect(() => {
    list.current?.scroller?.scrollTo({ top: 0, behavior: 'instant' });
  }, [query]);
  // Five providers make ceil(5 / 2) = 3 rows; the last is slice(4, 6) and holds one entry.
  const rowCount = Math.ceil(providers.length / COLUMNS);
  const rowAt = (index: number) => providers.slice(index * COLUMNS, (index + 1) * COLUMNS);
  return (
    <VirtualList
      ref={list}
      count={rowCount}
      estimateSize={() => ROW_HEIGHT}
      getKey={(index) => rowAt(index)[0]?.id ?? index}
      overscan={6}
      aria-label="All providers"
      // In a low window the list gives way first, down to two rows.
      style={{ minHeight: Math.min(rowCount, 2) * ROW_HEIGHT + 6 }}
      // Reaches to the dialog's edge, where its scroll bar stands, and leaves room for the focus.
      className={mergeClasses(
        '-mt-2.75 -mr-4 -ml-0.75 p-0.75 pr-2 [scrollbar-gutter:stable]',
        query.trim() ? 'max-h-[min(22rem,48dvh)]' : 'max-h-[calc(10rem+6px)]',
      )}
      renderRow={(index) => (
        <div className="grid gap-x-2 gap-y-0.5 pb-0.5 sm:grid-cols-2">
          {rowAt(index).map((provider) => (
            <ProviderCatalogItem key={provider.id} provider={provider} {...item} />
          ))}
        </div>
      )}
    />
  );
}
