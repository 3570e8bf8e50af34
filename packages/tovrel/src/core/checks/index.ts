export { checkOptions, optionsWithShortcut, withDefaults, type Hints } from './checkOptions';
export {
  checkBoolean,
  checkEnum,
  checkNumber,
  optionalPositive,
  optionalWholeNumber,
  requireNumber,
} from './checkValues';
export { describeValue } from './describeValue';
export { suggestionText } from './suggestOption';
export { throwTovrelError, TovrelError } from './TovrelError';
export { warnOnce } from './warnOnce';
