import type { ThemeMode } from '../../themes';

/** By the distance of 1, 2, and 3 or more paragraphs: at 60 %, and at full strength. */
const OPACITIES: Record<ThemeMode, { near: readonly number[]; far: readonly number[] }> = {
  dark: { near: [0.3, 0.22, 0.14], far: [0.12, 0.08, 0.05] },
  light: { near: [0.34, 0.25, 0.16], far: [0.14, 0.1, 0.06] },
};
const BEND = 0.6;

/** How much is seen of a paragraph at a distance from the one in focus. The strength goes from 0 to 100. */
export function focusDimOpacity(distance: number, strength: number, scheme: ThemeMode): number {
  const share = Math.min(1, Math.max(0, strength / 100));
  if (distance === 0 || share === 0) return 1;
  const row = Math.min(distance, 3) - 1;
  const { near, far } = OPACITIES[scheme];
  const [middle = 1, least = 1] = [near[row], far[row]];
  const opacity =
    share <= BEND ? 1 - ((1 - middle) * share) / BEND : middle - ((middle - least) * (share - BEND)) / (1 - BEND);
  return Math.round(opacity * 100) / 100;
}
