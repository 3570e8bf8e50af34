/*
 * Draws the name cell of a model and a placeholder of the same shape for the time of loading.
 */
import { SkeletonText } from '@vorn/ui';
import type { CatalogModel } from '../../../contracts';
import { PublisherIcon } from '../PublisherIcon';
import { publisherDisplayName } from '../rules/publisherIdentity';

/**
 * Both share this grid, so nothing shifts when the data arrives. The zero minimum lets long names
 * be cut off instead of widening the column; the second line skips the icon's column.
 */
const identityClass = 'grid min-w-0 grid-cols-[0.875rem_minmax(0,1fr)] items-center gap-x-2 text-left';

/** Who made a model, and what it is called. */
export const CatalogModelIdentity = ({ model: { name, publisher } }: { model: CatalogModel }) => (
  <div className={identityClass}>
    <PublisherIcon publisher={publisher} />
    <span className="truncate font-medium">{name}</span>
    <span className="col-start-2 truncate text-xs text-muted-foreground">{publisherDisplayName(publisher)}</span>
  </div>
);

export const IdentityPlaceholder = ({ width = 'w-32' }: { width?: string }) => (
  <div className={identityClass}>
    <SkeletonText className="w-3.5" />
    <SkeletonText className={width} />
    <SkeletonText className="col-start-2 w-16 text-xs" />
  </div>
);
