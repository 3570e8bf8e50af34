/*
 * Writes the renderer's counters and the frame times as a few lines of text in one element over
 * the view. The element is made when it is first shown; every later call may move it, but its text
 * is renewed at most once in 250 ms. Removing it drops the element, so the next call starts afresh
 * and writes at once.
 */
import type { WebGLRenderer } from '../../core/renderer/WebGLRenderer';
import type { StatsCorner } from '../../view/debugOptions';
import { injectStyle } from '../injectStyle';

export type RendererInfo = WebGLRenderer['info'];

/** Numbers that change faster cannot be read. */
const UPDATE_MS = 250;
/**
 * The :where selectors have no specificity, so rules of the page win over them. A corner is
 * matched by its start and its end: 'top-left' takes top: 8px from one rule and left: 8px from
 * another.
 */
const STYLE = `
:where(.tovrel-debug-stats) {
  position: absolute; z-index: 3; pointer-events: none; padding: 6px 8px; border-radius: 6px; white-space: pre;
  background: rgba(10, 12, 16, 0.72); color: #e8ecf2;
  font: 11px/1.45 ui-monospace, SFMono-Regular, Consolas, monospace;
}
:where(.tovrel-debug-stats[data-corner^='top']) { top: 8px; }
:where(.tovrel-debug-stats[data-corner^='bottom']) { bottom: 8px; }
:where(.tovrel-debug-stats[data-corner$='left']) { left: 8px; }
:where(.tovrel-debug-stats[data-corner$='right']) { right: 8px; }
`;

/**
 * 9999 stays as it is, 12,400 becomes 12k and 1,250,000 becomes 1.3M.
 */
function shortCount(count: number): string {
  if (count >= 1_000_000) return `${(count / 1_000_000).toFixed(1)}M`;
  return count >= 10_000 ? `${Math.round(count / 1000)}k` : String(count);
}

/** Times are in milliseconds; a frame time of 0 is for frames that do not follow each other. */
export function statsText(info: RendererInfo, frameTime: number, cpuTime: number): string {
  const { drawCalls, triangles, programs, compiling, textures, geometries, shadowMaps, shadowMapsKept } = info;
  // 16.7 ms gives 1000 / 16.7 = 59.9, shown as 60 fps.
  const pace = frameTime > 0 ? `${Math.round(1000 / frameTime)} fps  ${frameTime.toFixed(1)} ms` : 'idle';
  const waiting = compiling > 0 ? ` (${compiling} compiling)` : '';
  const lines = [
    `${pace}  cpu ${cpuTime.toFixed(1)} ms`,
    `${drawCalls} draws  ${shortCount(triangles)} triangles`,
    `${programs} programs${waiting}  ${textures} textures  ${geometries} geometries`,
  ];
  if (shadowMaps + shadowMapsKept > 0) lines.push(`shadow maps: ${shadowMaps} drawn  ${shadowMapsKept} kept`);
  return lines.join('\n');
}

/** What a frame took, in a corner of the view. */
export class StatsOverlay {
  #element: HTMLElement | null = null;
  #updatedAt = -Infinity;

  show(root: HTMLElement, corner: StatsCorner, info: RendererInfo, frameTime: number, cpuTime: number): void {
    if (!this.#element) {
      injectStyle('tovrel-debug-style', STYLE);
      this.#element = document.createElement('div');
      this.#element.className = 'tovrel-debug-stats';
      // Lets a new element pass the time check below, so it is not empty at first.
      this.#updatedAt = -Infinity;
    }
    const element = this.#element;
    if (element.parentNode !== root) root.append(element);
    // Set before the time check, so a change of corner shows without delay.
    element.dataset.corner = corner;
    const now = performance.now();
    if (now - this.#updatedAt < UPDATE_MS) return;
    this.#updatedAt = now;
    element.textContent = statsText(info, frameTime, cpuTime);
  }

  remove(): void {
    this.#element?.remove();
    this.#element = null;
  }
}
