/*
 * Shows what stands in for content: an empty state, a failure with a way to retry, skeletons and
 * an overlay above text that is already there. Nothing loads here, so these states stay as they
 * are.
 */
import { FileDiff, RefreshCw, TriangleAlert } from 'lucide-react';
import { Button } from '../../button/Button';
import { EmptyState } from '../../display/Empty';
import { LoadingOverlay } from '../../display/LoadingOverlay';
import { SkeletonBlock, SkeletonText } from '../../display/Skeleton';
import { Section } from '../Sheet';

/**
 * The skeleton widths are whole class names, so that Tailwind finds them in the source, and they
 * serve as keys too, so each must be different. The inline skeleton sits within a sentence to show
 * how it keeps to the line of text.
 */
export const EmptyStates = () => (
  <Section title="Empty, loading, failed">
    <div className="grid grid-cols-[repeat(auto-fit,minmax(min(100%,18em),1fr))] items-start gap-3">
      <EmptyState icon={<FileDiff />} title="No changes" description="The working directory matches HEAD." />
      <EmptyState
        icon={<TriangleAlert />}
        title="The diff could not be loaded"
        description="Git did not answer within 30 seconds."
      >
        <Button variant="outline" size="sm">
          <RefreshCw data-icon="inline-start" />
          Try again
        </Button>
      </EmptyState>
    </div>
    <div className="grid gap-2.5">
      {['w-[62%]', 'w-[88%]', 'w-[44%]'].map((width) => (
        <SkeletonBlock key={width} className={`h-3 ${width}`} />
      ))}
    </div>
    <p>
      The model answers in <SkeletonText className="w-16" /> a second.
    </p>
    <div className="relative h-24 rounded-lg border p-3">
      What is covered can still be seen.
      <LoadingOverlay message="Restoring the session…" />
    </div>
  </Section>
);
