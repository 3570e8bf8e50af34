import { Kbd, mergeClasses } from '@vorn/ui';
import { Ellipsis, EllipsisVertical } from 'lucide-react';
import { useState } from 'react';

interface NumberKeysPreviewProps {
  seriesId: string;
  /** What stands before a digit; undefined while the keys have no common modifier. */
  prefix: string | undefined;
}

/** Draws what the number keys lead to. */
export function NumberKeysPreview({ seriesId, prefix }: NumberKeysPreviewProps) {
  // While the badges fade out they still say what they said.
  const [lastPrefix, setLastPrefix] = useState(prefix);
  if (prefix !== undefined && prefix !== lastPrefix) setLastPrefix(prefix);
  const isRow = seriesId === 'tabs';
  const Gap = isRow ? Ellipsis : EllipsisVertical;
  const slot = (digit: number) => (
    <span
      className={mergeClasses(
        'flex min-w-0 flex-1 items-center gap-2 rounded-sm bg-state-selected px-2',
        isRow ? 'h-9' : 'h-7 w-full flex-none',
      )}
    >
      <span className="h-1.5 min-w-0 flex-1 rounded-full bg-muted-foreground/25" />
      <Kbd className={mergeClasses('flex-none transition-opacity', prefix === undefined && 'opacity-0')}>
        {lastPrefix}
        {digit}
      </Kbd>
    </span>
  );
  return (
    <div
      aria-hidden
      className={mergeClasses(
        'flex h-28 items-center justify-center gap-1 transition-opacity',
        !isRow && 'flex-col',
        prefix === undefined && 'opacity-50',
      )}
    >
      {slot(1)}
      {slot(2)}
      <Gap className="size-3 flex-none text-muted-foreground" />
      {slot(9)}
    </div>
  );
}
