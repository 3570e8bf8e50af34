import { styledPart } from '@vorn/ui';

/** The box of the composer, and of what takes its place. The composer service finds composers by its slot. */
export const ComposerFrame = styledPart(
  'div',
  'aui_composer-shell',
  'rounded-(--composer-radius,1rem) bg-pane-raised inset-ring inset-ring-hairline',
);
