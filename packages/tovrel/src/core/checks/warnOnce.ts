const shown = new WeakMap<object, Set<string>>();

/** A warning about one thing, given once however many frames are drawn. */
export function warnOnce(about: object, text: string): void {
  const texts = shown.get(about) ?? new Set();
  if (texts.has(text)) return;
  shown.set(about, texts.add(text));
  console.warn(`tovrel2: ${text}`);
}
