/** 45s, 1m 5s, 62m 5s. */
export function formatSeconds(milliseconds: number): string {
  const seconds = Math.max(0, Math.floor(milliseconds / 1000));
  return seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}m ${seconds % 60}s`;
}

/** 3.4s, 1m 2.0s. */
export function formatTenths(tenths: number): string {
  const minutes = Math.floor(tenths / 600);
  const seconds = `${((tenths % 600) / 10).toFixed(1)}s`;
  return minutes === 0 ? seconds : `${minutes}m ${seconds}`;
}

export const tenthsSince = (time: number): number => Math.max(0, Math.floor((Date.now() - time) / 100));
