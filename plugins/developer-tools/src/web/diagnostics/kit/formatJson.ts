/** Also of what JSON cannot hold. */
export function formatJson(value: unknown): string {
  const replace = (_key: string, item: unknown) => {
    if (typeof item === 'function') return '[function]';
    // JSON.stringify throws on a bigint, so 10n becomes the string "10n".
    return typeof item === 'bigint' ? `${item}n` : item;
  };
  try {
    return JSON.stringify(value, replace, 2) ?? 'undefined';
  } catch {
    // Circular references end here, as does a toJSON that throws.
    return '[not serializable]';
  }
}
