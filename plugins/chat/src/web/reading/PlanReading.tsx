import {
  blockIndexAt,
  readingBlocks,
  type ReadingPlace,
  useFocusContainer,
  useFocusSession,
  useReadingContext,
} from '@vorn/ui/reading';
import { type ReactNode, useState } from 'react';
import { createPortal } from 'react-dom';
import { ChatFocusRail } from './ChatFocusRail';
import { useFocusSource } from './useFocusSource';

/** A plan that can be read in Focus, in the pane that scrolls around it. */
export function PlanReading({ children }: { children: ReactNode }) {
  const place = useReadingContext();
  return place && <ReadablePlan place={place}>{children}</ReadablePlan>;
}

function ReadablePlan({ place, children }: { place: ReadingPlace; children: ReactNode }) {
  const { reading, paneId } = place;
  const [host, setHost] = useState<HTMLElement | null>(null);
  const session = useFocusSession(reading);
  const container = useFocusContainer(reading);
  const blocks = () => (host ? readingBlocks(host) : []);
  const entryContext = () => ({ blockCount: blocks().length, streaming: false });
  useFocusSource({
    kind: 'plan',
    available: true,
    targetNearMiddle() {
      const view = host?.parentElement?.getBoundingClientRect();
      const block = view ? blockIndexAt(blocks(), (view.top + view.bottom) / 2) : -1;
      return block < 0 ? null : { kind: 'plan', block };
    },
    reveal: ({ block }) => blocks()[block]?.[0]?.scrollIntoView({ block: 'center' }),
    entryContext,
  });
  const plan = <div data-reading-surface="plan">{children}</div>;
  const isShown = session?.paneId === paneId && session.target.kind === 'plan';
  return (
    <div ref={setHost} className="relative mx-auto max-w-3xl p-6">
      {plan}
      <ChatFocusRail
        host={host}
        onFocusFrom={({ index: block }) => void reading.enter(place, { kind: 'plan', block }, 'rail', entryContext())}
      />
      {isShown && container && createPortal(plan, container)}
    </div>
  );
}
