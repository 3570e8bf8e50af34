/*
 * Renders one small line with an item's author, a link button to its source if it has one, and a
 * badge with its category. The button is drawn as a real anchor, but a click on it is taken over
 * and passed to the opener from the window hooks.
 */
import { Badge, mergeClasses, TipButton } from '@vorn/ui';
import { ExternalLink } from 'lucide-react';
import { authorOf, categoryLabel, type ShownItem, sourceUrlOf } from '../model/items';
import { useOpenExternal } from '../queries/windowHooks';

interface ItemMetaLineProps {
  item: ShownItem;
  className?: string;
  authorClassName?: string;
  categoryClassName?: string;
}

/** Who made an item, where it comes from, and what kind it is. */
export function ItemMetaLine({ item, className, authorClassName, categoryClassName }: ItemMetaLineProps) {
  const openExternal = useOpenExternal();
  // Any falsy result leaves the link button out, and the line then holds just the author and the
  // badge.
  const sourceUrl = sourceUrlOf(item);
  return (
    <div
      className={mergeClasses(
        'flex h-control-xs min-w-0 items-center gap-1.5 text-xs text-muted-foreground',
        className,
      )}
    >
      <span className="truncate">
        By <span className={authorClassName}>{authorOf(item)}</span>
      </span>
      {sourceUrl && (
        <TipButton
          nativeButton={false}
          role="link"
          // The window itself never goes anywhere.
          render={<a href={sourceUrl} rel="noreferrer" />}
          aria-label="View source"
          onClick={(event) => {
            // Keeps the anchor from following its href; the address is opened through openExternal
            // instead.
            event.preventDefault();
            openExternal(sourceUrl);
          }}
        >
          <ExternalLink />
        </TipButton>
      )}
      <Badge variant="secondary" className={mergeClasses('font-normal', categoryClassName)}>
        {categoryLabel(item.category)}
      </Badge>
    </div>
  );
}
