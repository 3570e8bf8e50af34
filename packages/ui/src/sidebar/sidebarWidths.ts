/** In pixels; `icon` is the strip that stays of a sidebar that closes to its icons. */
export const SIDEBAR_WIDTHS = { icon: 48, min: 208, default: 256, max: 420 } as const;
