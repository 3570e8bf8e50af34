/*
 * Makes a rendered plan or file readable in Focus from two sides. It registers itself as a source
 * through `useFocusSource`, and shows a rail whose click enters at the chosen paragraph. Both name
 * a paragraph by its index among the blocks of the host. Without a reading context nothing is
 * rendered, not even the text.
 */
import { type ReactNode, useState } from 'react';
import { mergeClasses } from '../../styling/mergeClasses';
import { FocusPortal } from '../reader/FocusPortal';
import { FocusRail, type FocusRailProps } from './FocusRail';
import { blockIndexAt, readingBlocks } from './readingBlocks';
import { type ReadingPlace, useReadingContext } from '../readingContext';
import { useFocusSource } from './useFocusSource';

interface ReadableTextProps {
  kind: 'plan' | 'file';
  /** Whether there is anything but blanks. */
  hasText: boolean;
  /** Undefined where the text cannot be read in Focus. */
  rail: Pick<FocusRailProps, 'qaId' | 'shortcut'> | undefined;
  className?: string;
  children: ReactNode;
}

/** A rendered text that can be read in Focus. Its parent scrolls it, and a `ReadingContext` stands around it. */
export function ReadableText(props: ReadableTextProps) {
  const place = useReadingContext();
  return place && <TextOfPane {...props} place={place} />;
}

function TextOfPane({ place, kind, hasText, rail, className, children }: ReadableTextProps & { place: ReadingPlace }) {
  const { reading } = place;
  const [host, setHost] = useState<HTMLElement | null>(null);
  // Read from the DOM on each call, so the indexes fit what is rendered at that moment.
  const blocks = () => (host ? readingBlocks(host) : []);
  const entryContext = () => ({ blockCount: blocks().length, streaming: false });
  useFocusSource({
    kind,
    available: hasText,
    targetNearMiddle() {
      const view = host?.parentElement?.getBoundingClientRect();
      // The parent is the visible window onto the text: with edges at 100 and 500, the block at
      // height 300 is taken. No host or no block ends in null.
      const block = view ? blockIndexAt(blocks(), (view.top + view.bottom) / 2) : -1;
      return block < 0 ? null : { kind, block };
    },
    reveal: ({ block }) => blocks()[block]?.[0]?.scrollIntoView({ block: 'center', behavior: 'instant' }),
    entryContext,
  });
  // The same element is used in the pane and handed to the portal, so both show the same children.
  const text = <div data-reading-surface={kind}>{children}</div>;
  return (
    <div ref={setHost} className={mergeClasses('relative', className)}>
      {text}
      {rail && hasText && (
        <FocusRail
          {...rail}
          host={host}
          onFocusFrom={({ index: block }) => void reading.enter(place, { kind, block }, 'rail', entryContext())}
        />
      )}
      <FocusPortal place={place} kind={kind}>
        {() => text}
      </FocusPortal>
    </div>
  );
}
