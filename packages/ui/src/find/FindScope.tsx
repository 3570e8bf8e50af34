import { createContext, useContext, useRef, useState } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { FindBar } from './FindBar';
import type { FindBarProps } from './FindBar';

const FindOpenContext = createContext(false);

/**
 * Whether the find bar around this place is open. Content that draws only what is in view draws all of it then, because
 * find sees only what is in the document.
 */
export const useIsFindOpen = (): boolean => useContext(FindOpenContext);

/** Gives the body of a pane its find bar. */
export function FindScope({
  searchRootSelector,
  qaPrefix,
  placeholder,
  barClassName,
  className,
  children,
  ...props
}: PartProps<'div'> &
  Pick<FindBarProps, 'searchRootSelector' | 'qaPrefix' | 'placeholder'> & { barClassName?: string | undefined }) {
  const root = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  return (
    <div {...props} ref={root} data-find-scope="" className={mergeClasses('relative', className)}>
      <FindBar
        rootRef={root}
        onOpenChange={setOpen}
        className={barClassName}
        {...{ searchRootSelector, qaPrefix, placeholder }}
      />
      <FindOpenContext value={open}>{children}</FindOpenContext>
    </div>
  );
}
