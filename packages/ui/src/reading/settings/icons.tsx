/**
 * Draws two small decorative pictures from rounded bars, one for the gap between lines and one for
 * the width of a column. `step` picks a measure, and the bars are placed from it.
 */
const Bar = (props: { x: number; y: number; width: number; height: number }) => <rect {...props} rx={0.75} />;

/** Three lines, further apart from step to step. */
export function LineSpacingIcon({ step }: { step: 0 | 1 | 2 }) {
  const distance = [2.5, 4, 5.5][step] ?? 4;
  return (
    <svg width={16} height={16} viewBox="0 0 16 16" fill="currentColor" aria-hidden className="size-auto!">
      {[-distance, 0, distance].map((offset) => (
        <Bar key={offset} x={2} y={7.25 + offset} width={12} height={1.5} />
      ))}
    </svg>
  );
}

/** Lines between two margins, wider from step to step. */
export function ColumnWidthIcon({ step }: { step: 0 | 1 | 2 }) {
  // Step 0 puts the margins at 4.5 and 14 with lines from 7 to 13, so a gap of 1 stays on both
  // sides.
  const margin = [4.5, 2.75, 1][step] ?? 2.75;
  return (
    <svg width={20} height={16} viewBox="0 0 20 16" fill="currentColor" aria-hidden className="size-auto!">
      {[margin, 18.5 - margin].map((x) => (
        <Bar key={x} x={x} y={2.5} width={1.5} height={11} />
      ))}
      {[4.25, 7.25, 10.25].map((y) => (
        <Bar key={y} x={margin + 2.5} y={y} width={15 - 2 * margin} height={1.5} />
      ))}
    </svg>
  );
}
