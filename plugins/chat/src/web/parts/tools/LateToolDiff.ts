import { lateView } from '@vorn/ui';

/** `ToolDiff`, with all that colours code, once there is a change to show. */
export const LateToolDiff = lateView(async () => (await import('./ToolDiff')).ToolDiff);
