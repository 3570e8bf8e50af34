export { DiffHighlighterProvider } from './DiffHighlighterProvider';
export { DiffView } from './DiffView';
export { diffMetrics, diffOptions, diffStyle } from './diffLook';
export type { DiffTheme } from './diffLook';
export { primeDiffHighlights } from './primeDiffHighlights';
export { tabWidthOf } from './tabWidth';
export { textFingerprint } from './textFingerprint';
