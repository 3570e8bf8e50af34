/*
 * Reports how people meet the view: its labels, its pointer handlers and its means of access. Each
 * function gathers optional pieces of text, drops the false ones and joins the rest into one line.
 * Where nothing applies, no line is written.
 */
import type { ViewFacts } from './explain';
import { countOf, words, type Report } from './Report';

export function explainLabels({ labels }: ViewFacts, report: Report): void {
  if (!labels || labels.total === 0) return;
  const { total, shown, dimmed, overlapped, occluded, offscreen, zoomedOut } = labels;
  // The counts of dimmed and zoomed-out labels appear only above 0, while the other four are given
  // even when they are 0.
  const parts = [
    words`${shown} shown`,
    dimmed > 0 && words`${dimmed} dimmed (covered by labels or geometry)`,
    words`${overlapped} hidden by overlap`,
    words`${occluded} hidden behind geometry`,
    words`${offscreen} off screen`,
    zoomedOut > 0 && words`${zoomedOut} waiting to be zoomed in to (minScale)`,
  ];
  report.say(`Labels: ${parts.filter(Boolean).join(', ')}`);
  // With 5 labels shown, 15 hidden ones pass and 16 bring the warning. With none shown, a single
  // one is enough.
  if (overlapped > 3 * shown) {
    const help = "give the important ones a higher priority, label fewer things, or use overlap: 'dim' or 'show'";
    report.warn(words`${overlapped} labels are hidden by overlap - ${help}`);
  }
  // The early return has ruled out a total of 0, which would otherwise match here.
  if (offscreen === total) {
    report.warn('every label is off screen - check their positions, or call view.frame()');
  }
}

export function explainPointer({ view, handlers: { hover, click, tooltip } }: ViewFacts, report: Report): void {
  const parts = [
    hover > 0 && countOf(hover, 'hover handler'),
    click > 0 && countOf(click, 'click handler'),
    tooltip && 'tooltip',
    view.highlight && 'hover highlight',
  ].filter(Boolean);
  if (parts.length > 0) report.say(`Interaction: ${parts.join(', ')}`);
}

export function explainAccess({ view, hasKeyboard }: ViewFacts, report: Report): void {
  // An empty aria-label still takes precedence over the view's description, and is then left out
  // of the line.
  const description = view.canvas.getAttribute('aria-label') ?? view.description;
  const parts = [
    hasKeyboard && 'keyboard (arrow keys step through what can be hovered)',
    view.reducedMotion && 'reduced motion',
    description && `described as "${description}"`,
  ].filter(Boolean);
  if (parts.length > 0) report.say(`Accessibility: ${parts.join(', ')}`);
}
