/*
 * Loads one catalog's models and picks what to show for them, in order: skeleton, sign-in or
 * error, empty box, and last the searchable list. Sorting and searching run on the loaded list
 * without another request and feed the table only; the recommendations get the whole list. The
 * selection belongs to the caller and is passed through to both.
 */
import { useQuery } from '@tanstack/react-query';
import { toast } from '@vorn/ui';
import { ArrowDownUp } from 'lucide-react';
import { useCallback, useDeferredValue, useMemo, useState } from 'react';
import type { CatalogDescriptor, CatalogModel, HardwareProfile } from '../../../contracts';
import { useLocalInferenceClient } from '../../client/useLocalInferenceClient';
import { SearchControls } from '../../SearchControls';
import { filterCatalogModels } from '../rules/filterCatalogModels';
import { type CatalogSortKey, catalogSortOptions, sortCatalogModels } from '../rules/sortCatalogModels';
import { CatalogTableRows } from '../table/CatalogTable';
import { catalogQueryOptions, useCatalogSignIn } from './catalogAccess';
import { CatalogLoadingSkeleton } from './CatalogLoadingSkeleton';
import { CatalogEmpty, CatalogLoadError, CatalogSignIn } from './CatalogStateBoxes';
import { ModelRecommendations } from './ModelRecommendations';

interface ModelCatalogBrowserProps {
  catalog: CatalogDescriptor | undefined;
  hardware: HardwareProfile | undefined;
  isHardwarePending: boolean;
  selectedModelId: string | undefined;
  onSelectModel: (model: CatalogModel) => void;
}

/** The models of one catalog: what runs well here, and all the others. */
export function ModelCatalogBrowser(props: ModelCatalogBrowserProps) {
  const { catalog, hardware, isHardwarePending, ...choice } = props;
  const client = useLocalInferenceClient();
  // The query is disabled while the catalog's access is still resolving. With no data it then
  // stays pending, which keeps the skeleton up instead of an error or an empty box.
  const { data, isPending, error, refetch } = useQuery(catalogQueryOptions(client, catalog));
  const { isSigningIn, signIn, cancelSignIn } = useCatalogSignIn(catalog);
  // State and not a ref: the table needs the scrolling element itself, and the render that follows
  // its mounting hands it over. It is null until then.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const [search, setSearch] = useState('');
  const [sort, setSort] = useState<CatalogSortKey>('newest');
  const clearSearch = useCallback(() => setSearch(''), []);
  // The letters show before the list follows.
  const searched = useDeferredValue(search);
  const models = data?.models;
  const sorted = useMemo(() => sortCatalogModels(models ?? [], hardware, sort), [models, hardware, sort]);
  // Filtering picks the models and `sorted` keeps the order: with c, a, b sorted and a, b found,
  // the rows are a, b. The set compares by object identity, so both rules must hand on the same
  // model objects and not copies.
  const rows = useMemo(() => {
    const found = new Set(filterCatalogModels(models ?? [], searched));
    return sorted.filter(({ model }) => found.has(model));
  }, [models, sorted, searched]);

  if (isPending || isHardwarePending) return <CatalogLoadingSkeleton />;
  if (error) {
    if (catalog?.access.status !== 'signed-out') {
      return <CatalogLoadError message={error.message} onRetry={() => void refetch()} />;
    }
    const { title } = catalog;
    const startSignIn = async () => {
      const result = await signIn();
      // Success needs no refetch here: the account is part of the query key, so the new access
      // state asks for its own list. A cancelled sign-in stays silent.
      if (result.ok || result.cancelled) return;
      toast.error(`Could not sign in to ${title}`, { description: result.reason });
    };
    return (
      <CatalogSignIn
        title={title}
        isSigningIn={isSigningIn}
        onSignIn={() => void startSignIn()}
        onCancel={cancelSignIn}
      />
    );
  }
  if (!models?.length) return <CatalogEmpty title={catalog?.title} />;
  return (
    <>
      <SearchControls
        label="Search model catalog"
        autoFocus
        search={search}
        onSearchChange={setSearch}
        action="Sort models"
        icon={ArrowDownUp}
        title="Sort by"
        options={catalogSortOptions}
        choice={sort}
        onChoose={setSort}
      />
      <div
        ref={setScroller}
        className="-mx-4 grid min-h-0 flex-1 content-start gap-4 overflow-y-auto overscroll-contain pr-2 pb-4 pl-4 [scrollbar-gutter:stable]"
      >
        {hardware && <ModelRecommendations models={models} hardware={hardware} {...choice} />}
        <CatalogTableRows rows={rows} hardware={hardware} scroller={scroller} onClear={clearSearch} {...choice} />
      </div>
    </>
  );
}
