import { normalizeIdentityColor } from '@vorn/plugin-work-sessions/contracts';

/** The colour of a workspace as it can be drawn, or undefined: icons are then muted. */
export const displayColor = (color: string | undefined): string | undefined =>
  normalizeIdentityColor(color) ?? undefined;
