import type { Pane } from '@vorn/plugin-work-sessions/contracts';

const titles = (panes: readonly Pane[]) => new Intl.ListFormat('en').format(panes.map(({ title }) => title));
const pronoun = (panes: readonly Pane[]) => (panes.length === 1 ? 'it' : 'them');

/** What is lost, and what is not, when a layout closes panes that it has no place for. */
export function closingWarning(panes: readonly Pane[], canReopen: (pane: Pane) => boolean): string {
  const kept = panes.filter(canReopen);
  const lost = panes.filter((pane) => !canReopen(pane));
  return [
    `This layout has no place for ${titles(panes)}, so applying it closes ${pronoun(panes)}.`,
    kept.length > 0 && `${titles(kept)} can be reopened later.`,
    lost.length > 0 && `${titles(lost)} can't be reopened: anything running or unsent in ${pronoun(lost)} is lost.`,
  ]
    .filter(Boolean)
    .join(' ');
}
