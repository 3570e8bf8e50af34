/** In pixels: the folders stand left, the workspace in the middle, the agent right. */
export const CANVAS = { width: 448, height: 216 };
export const PILL = { width: 128, height: 34, gap: 12 };
export const TILE = { left: 172, size: 104 };
export const AGENT_LEFT = 320;

const MAX_PILLS = 4;
const MIDDLE = CANVAS.height / 2;

interface DiagramPill {
  key: string;
  label: string;
  /** Stands for folders that are not there, or not shown. */
  isPlaceholder: boolean;
  top: number;
  /** From the pill to the workspace. */
  connector: string;
}

export function layoutDiagramPills(labels: readonly string[]): { pills: DiagramPill[]; isPending: boolean } {
  const shown = labels.length > MAX_PILLS ? labels.slice(0, MAX_PILLS - 1) : labels;
  const folders = shown.map((label, index) => ({ key: `${index}:${label}`, label, isPlaceholder: false }));
  const rest = labels.length === 0 ? 'Add a folder' : `+${labels.length - shown.length} more`;
  const all =
    shown.length < labels.length || labels.length === 0
      ? [...folders, { key: rest, label: rest, isPlaceholder: true }]
      : folders;
  const step = PILL.height + PILL.gap;
  const first = (CANVAS.height - (all.length * step - PILL.gap)) / 2;
  const pills = all.map((pill, index) => {
    const top = first + index * step;
    const middle = top + PILL.height / 2;
    const bend = (PILL.width + TILE.left) / 2;
    const connector = `M${PILL.width} ${middle} C${bend} ${middle} ${bend} ${MIDDLE} ${TILE.left} ${MIDDLE}`;
    return { ...pill, top, connector };
  });
  return { pills, isPending: labels.length === 0 };
}
