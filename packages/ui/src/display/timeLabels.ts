/**
 * Turns milliseconds into short labels, rounding down at each unit, so that 90 minutes ago is 1h.
 */
const MINUTE_MS = 60_000;

/** 59s, 12m, 1h 2m. */
export function formatElapsed(milliseconds: number): string {
  // NaN and infinite values count as 0, as negative ones do. 3,725,000 ms are 3725 seconds, then
  // 62 minutes, then 1h 2m.
  const seconds = Number.isFinite(milliseconds) ? Math.max(0, Math.floor(milliseconds / 1000)) : 0;
  if (seconds < 60) return `${seconds}s`;
  const minutes = Math.floor(seconds / 60);
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}

/** now, 5m, 3h, 2d, Dec 4. */
export function formatRelativeTime(time: number, now: number): string {
  const minutes = Math.max(0, Math.floor((now - time) / MINUTE_MS));
  if (minutes < 1) return 'now';
  if (minutes < 60) return `${minutes}m`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `${hours}h`;
  const days = Math.floor(hours / 24);
  // From the seventh day on the label is a date in the reader's locale, without its year.
  return days < 7 ? `${days}d` : new Date(time).toLocaleDateString(undefined, { month: 'short', day: 'numeric' });
}
