import type { FileDiffMetadata } from '@pierre/diffs';
import { FileDiff, Virtualizer } from '@pierre/diffs/react';
import { type CSSProperties, useMemo } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import { DiffHighlighterProvider } from './DiffHighlighterProvider';
import { diffMetrics, diffOptions, diffStyle, type DiffTheme } from './diffLook';
import { tabWidthOf } from './tabWidth';

interface DiffViewProps extends DiffTheme {
  diffs: readonly FileDiffMetadata[];
  /** Names the diff for assistive technology. */
  label: string;
  className?: string;
}

/** Beyond the box. The library draws a thousand pixels, which is more than the box itself. */
const virtualizerConfig = { overscrollSize: 300 };

/** Changed lines in a box that scrolls. Of a long file only the lines in view are drawn. */
export function DiffView({ diffs, codeTheme, mode, label, className }: DiffViewProps) {
  const options = useMemo(() => ({ ...diffOptions({ codeTheme, mode }), disableFileHeader: true }), [codeTheme, mode]);
  return (
    <div
      role="group"
      aria-label={label}
      data-slot="diff-view"
      className={mergeClasses('overflow-hidden rounded-md border border-border-subtle bg-background', className)}
    >
      <DiffHighlighterProvider codeTheme={codeTheme}>
        <Virtualizer className="max-h-96 overflow-y-auto" config={virtualizerConfig}>
          {diffs.map((diff, index) => (
            <FileDiff
              key={diff.cacheKey ?? `${index}:${diff.name}`}
              fileDiff={diff}
              options={options}
              metrics={diffMetrics}
              style={{ ...diffStyle, '--diffs-tab-size': tabWidthOf(diff) } as CSSProperties}
            />
          ))}
        </Virtualizer>
      </DiffHighlighterProvider>
    </div>
  );
}
