/*
 * Shows the step in which a provider is chosen: tiles for the popular ones, a searchable list, and
 * a way to a custom endpoint. The search text belongs to the caller; the step derives a deferred
 * query from it, which decides between browsing and searching and feeds the list. Choices from
 * tiles, list entries and the Enter key all end in onChoose. While pending is set, the tiles, the
 * list, the search field and the footer's button are disabled.
 */
import type { AiProviderInfo } from '@vorn/plugin-core/contracts';
import { Button, InputGroup, InputGroupAddon, InputGroupButton, InputGroupInput, ProviderLogo } from '@vorn/ui';
import { ChevronRight, Plus, Search, X } from 'lucide-react';
import { useDeferredValue, useMemo, useRef } from 'react';
import { DialogStep } from '../DialogStep';
import { filterProviders } from '../rules/providerCatalog';
import { NOT_YET, ProviderCatalogList } from './ProviderCatalogList';

/**
 * The popular and other providers are expected to be separate sets: a search joins the two arrays
 * as they are, and a provider in both would go into the filter twice.
 */
interface ProviderListStepProps {
  popular: readonly AiProviderInfo[];
  other: readonly AiProviderInfo[];
  search: string;
  pending: boolean;
  onSearch: (text: string) => void;
  onChoose: (provider: AiProviderInfo) => void;
  onCustom: () => void;
  onCancel: () => void;
}

/**
 * Unlike an entry of the list, a tile puts NOT_YET under the name, and its fallback logo is made
 * from the name.
 */
const RecommendedProviderTile = ({
  provider: { id, name, unsupported },
  disabled,
  onClick,
}: {
  provider: AiProviderInfo;
  disabled: boolean;
  onClick: () => void;
}) => (
  <Button
    variant="outline"
    disabled={disabled || unsupported}
    className="h-10 justify-start rounded-lg px-2.5"
    onClick={onClick}
  >
    <ProviderLogo provider={id} variant="color" size={16} fallbackLabel={name} />
    <span className="grid min-w-0 text-left leading-tight">
      <span className="truncate">{name}</span>
      {unsupported && <span className="text-xs font-normal">{NOT_YET}</span>}
    </span>
    {!unsupported && <ChevronRight className="ml-auto size-3 text-muted-foreground" />}
  </Button>
);

/** Everything that can be connected: a few that are recommended, all others, and an endpoint of one's own. */
export function ProviderListStep({
  popular,
  other,
  search,
  pending,
  onSearch,
  onChoose,
  onCustom,
  onCancel,
}: ProviderListStepProps) {
  const input = useRef<HTMLInputElement>(null);
  // The letters come first, and the list follows them.
  const query = useDeferredValue(search);
  // Taken from the deferred query, not from the field, so the tiles, the list and the message of
  // no match change together. Blanks alone do not count as a search.
  const isSearching = query.trim() !== '';
  // Holds the callback of the latest render. The memoized list below can then call it without
  // depending on it; otherwise a caller that passes a new function on each render would have the
  // list built anew each time.
  const choose = useRef(onChoose);
  choose.current = onChoose;
  // While the letters run ahead of the deferred query, the dependencies are unchanged and the same
  // element comes back, so React can skip the list and the field stays quick.
  const list = useMemo(() => {
    // With 4 popular and 100 other providers, browsing lists the 100, as the 4 already stand above
    // as tiles. A search hides the tiles and therefore looks through all 104.
    const providers = isSearching ? filterProviders([...popular, ...other], query) : other;
    // Undefined serves two cases: a search without a match, which brings up the message below, and
    // browsing with no other providers, where nothing is drawn.
    if (providers.length === 0) return undefined;
    const chooseLatest = (provider: AiProviderInfo) => choose.current(provider);
    return <ProviderCatalogList {...{ providers, query }} disabled={pending} onChoose={chooseLatest} />;
  }, [isSearching, popular, other, query, pending]);
  return (
    <DialogStep
      title="Add AI Provider"
      description="Choose a provider to connect, or configure a custom endpoint."
      footer={
        <Button variant="outline" disabled={pending} onClick={onCancel}>
          Cancel
        </Button>
      }
    >
      {!isSearching && popular.length > 0 && (
        <>
          <section aria-labelledby="recommended-providers">
            <h3 id="recommended-providers" className="text-xs text-muted-foreground">
              Recommended
            </h3>
            <div className="mt-2 grid gap-2 sm:grid-cols-2">
              {popular.map((provider) => (
                <RecommendedProviderTile
                  key={provider.id}
                  provider={provider}
                  disabled={pending}
                  onClick={() => onChoose(provider)}
                />
              ))}
            </div>
          </section>
          <div className="flex items-center gap-3 text-xs text-muted-foreground before:h-px before:flex-1 before:bg-border after:h-px after:flex-1 after:bg-border">
            {other.length > 0 ? 'Or choose from all providers' : 'Or add a custom provider'}
          </div>
        </>
      )}
      <div className="flex flex-none gap-2">
        <InputGroup>
          <InputGroupAddon>
            <Search />
          </InputGroupAddon>
          <InputGroupInput
            ref={input}
            autoFocus
            aria-label="Search providers"
            placeholder="Search providers..."
            autoComplete="off"
            spellCheck={false}
            value={search}
            disabled={pending}
            onChange={(event) => onSearch(event.target.value)}
            onKeyDown={(event) => {
              // Enter that confirms a word in an input method is part of typing and must not
              // choose anything. In a blank field it chooses nothing either.
              if (event.key !== 'Enter' || event.nativeEvent.isComposing || !search.trim()) return;
              // Else the same press would go on to the button that has the keyboard in the next step.
              event.preventDefault();
              // Filters by the field's present text, as the deferred query may still lag behind
              // when Enter follows the last letter at once. Unsupported providers are passed over:
              // if the first match is one, the next supported match is chosen, and if there is
              // none the step stays.
              const first = filterProviders([...popular, ...other], search).find(({ unsupported }) => !unsupported);
              if (first) onChoose(first);
            }}
          />
          {search && (
            <InputGroupAddon align="inline-end">
              <InputGroupButton
                size="icon-xs"
                aria-label="Clear search"
                className="text-muted-foreground hover:text-foreground"
                onClick={() => {
                  onSearch('');
                  // The clear button disappears with the text, and the keyboard would be lost with
                  // it.
                  input.current?.focus();
                }}
              >
                <X />
              </InputGroupButton>
            </InputGroupAddon>
          )}
        </InputGroup>
        <Button variant="outline" disabled={pending} onClick={onCustom}>
          <Plus data-icon="inline-start" />
          Custom provider
        </Button>
      </div>
      {list}
      {isSearching && !list && (
        <div className="grid justify-items-center gap-3 rounded-lg border border-dashed p-6 text-center">
          <p className="wrap-anywhere text-muted-foreground">No providers match “{query.trim()}”.</p>
          <Button variant="outline" size="sm" onClick={onCustom}>
            Configure custom provider
          </Button>
        </div>
      )}
    </DialogStep>
  );
}
