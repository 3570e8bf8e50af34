export { type DialogFrame, dialogRoot, useDialog } from '@vorn/ui';
