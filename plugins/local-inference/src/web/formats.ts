/**
 * Turns numbers into the short texts that the views show. GB and MB count in powers of two here,
 * so 2 ** 30 bytes are 1 GB.
 */
const GIB = 2 ** 30;
const MIB = 2 ** 20;

const oneDecimal = new Intl.NumberFormat('en-US', { maximumFractionDigits: 1 });
const whole = new Intl.NumberFormat('en-US', { maximumFractionDigits: 0 });

/** The size of a file: `4.7 GB`. */
export const formatGigabytes = (bytes: number): string => `${oneDecimal.format(bytes / GIB)} GB`;

/** How large a model is: `7.6B`. */
export function formatParameterCount(count: number): string {
  // 7,600,000,000 gives '7.6B' and 350,000,000 gives '350M'; below a million the number stands
  // without a letter.
  if (count >= 1e9) return `${oneDecimal.format(count / 1e9)}B`;
  return count >= 1e6 ? `${oneDecimal.format(count / 1e6)}M` : oneDecimal.format(count);
}

export const formatTokenCount = (tokens: number): string => `${whole.format(tokens)} tokens`;

/** Small numbers change by less than one. */
const withDecimals = (value: number) => value.toFixed(value < 10 ? 1 : 0);

export const formatPercent = (percent: number): string => `${withDecimals(percent)}%`;

/**
 * From 10 GB on the decimal goes: 9.5 GB stays, 12.3 GB becomes '12 GB'. Megabytes are always
 * whole.
 */
export function formatBytes(bytes: number): string {
  return bytes >= GIB ? `${withDecimals(bytes / GIB)} GB` : `${Math.round(bytes / MIB)} MB`;
}

export const formatUsedOfTotal = (used: number, total: number): string =>
  `${formatBytes(used)} / ${formatBytes(total)}`;
