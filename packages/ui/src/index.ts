// Classes
export { focusRing, focusWithinRing, invalidRing } from './styling/sharedClasses';
export { mergeClasses } from './styling/mergeClasses';
export { styledPart } from './styling/styledPart';
export type { PartProps } from './styling/styledPart';
export { variants } from './styling/variants';
export type { VariantProps } from './styling/variants';

// Button
export { Button, buttonStyles } from './button/Button';
export type { ButtonProps, ButtonVariants } from './button/Button';

// Appearance of a window
export { applyTheme } from './appearance/applyTheme';
