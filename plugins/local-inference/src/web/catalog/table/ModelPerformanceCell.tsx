import { mergeClasses, SkeletonText } from '@vorn/ui';
import type { ModelFit, ModelFitEstimate } from '../../../shared/modelFit';

type FitKind = ModelFit | 'doesnt-fit';

const fitColors: Record<FitKind, string> = {
  'runs-great': 'bg-success',
  'runs-well': 'bg-info',
  'tight-fit': 'bg-warning',
  'runs-slowly': 'bg-warning',
  'doesnt-fit': 'bg-destructive',
};

/** A dot and a word: never colour alone. */
const FitBadge = ({ kind, label }: { kind: FitKind; label: string }) => (
  <span className="flex items-center gap-1.5 whitespace-nowrap">
    <i aria-hidden className={mergeClasses('size-1.75 flex-none rounded-full', fitColors[kind])} />
    {label}
  </span>
);

interface ModelPerformanceCellProps {
  compatibility: ModelFitEstimate | null;
  hasHardware: boolean;
  /** The model comes in a form whose size can be told. */
  hasQuantizations: boolean;
  /** Beside each other the speeds of several rows stand in a column. */
  layout?: 'stacked' | 'columns';
}

/** How well a model would run here, and how fast. */
export function ModelPerformanceCell(props: ModelPerformanceCellProps) {
  const { compatibility, hasHardware, hasQuantizations, layout = 'stacked' } = props;
  if (!hasHardware) return <span className="text-muted-foreground">Checking machine…</span>;
  if (!compatibility) {
    return hasQuantizations ? (
      <FitBadge kind="doesnt-fit" label="Doesn’t Fit" />
    ) : (
      <span className="text-muted-foreground">No GGUF estimate</span>
    );
  }
  const { fit, fitLabel, estimatedTokensPerSecond: speed } = compatibility;
  return (
    <div className={layout === 'columns' ? 'grid items-center @xl:grid-cols-[7.5em_1fr]' : 'grid'}>
      <FitBadge kind={fit} label={fitLabel} />
      {speed && (
        <span
          className={mergeClasses(
            'pl-3.25 text-xs whitespace-nowrap text-muted-foreground tabular-nums',
            layout === 'columns' && '@xl:pl-0',
          )}
        >
          ~{[...new Set(speed)].join('–')} tokens/sec
        </span>
      )}
    </div>
  );
}

export const PerformancePlaceholder = () => (
  <span className="grid">
    <SkeletonText className="w-20" />
    <SkeletonText className="w-28 text-xs" />
  </span>
);
