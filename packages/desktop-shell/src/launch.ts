// A door of its own for what a program needs before everything else, so that it loads nothing more.
export { becomeSingleInstance } from './desktop/singleInstance';
export type { SingleInstance } from './desktop/singleInstance';
export { findRunningElsewhere } from './desktop/findRunningElsewhere';
export { launchBrowser } from './launchBrowser';
export type { LaunchedBrowser } from './launchBrowser';
export { StartProblem } from './StartProblem';
