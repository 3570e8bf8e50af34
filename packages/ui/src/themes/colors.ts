/** The three channels of a `#rrggbb` colour, 0 to 255. Anything else gives NaN, which fails every comparison. */
function hexChannels(color: string): [number, number, number] {
  const channel = (start: number) =>
    /^#[0-9a-f]{6}$/i.test(color) ? parseInt(color.slice(start, start + 2), 16) : NaN;
  return [channel(1), channel(3), channel(5)];
}

/** `weight` parts of the first colour and the rest of the second, both `#rrggbb`. */
export function mixHexColors(first: string, second: string, weight: number): string {
  const others = hexChannels(second);
  const mixed = hexChannels(first).map((channel, index) =>
    Math.round(channel * weight + (others[index] ?? 0) * (1 - weight))
      .toString(16)
      .padStart(2, '0'),
  );
  return `#${mixed.join('')}`;
}

/** WCAG 2 relative luminance of a `#rrggbb` colour. */
export function relativeLuminance(color: string): number {
  const [red, green, blue] = hexChannels(color).map((channel) => {
    const share = channel / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** WCAG 2 contrast of two `#rrggbb` colours, 1 to 21. */
export function contrastRatio(first: string, second: string): number {
  const luminances = [relativeLuminance(first), relativeLuminance(second)];
  return (Math.max(...luminances) + 0.05) / (Math.min(...luminances) + 0.05);
}

/** The first candidate that can be read as text on every surface, else the last one. */
export function firstReadableColor<Color extends string>(
  candidates: readonly [Color, ...Color[]],
  surfaces: readonly string[],
): Color {
  const readable = candidates.find((color) => surfaces.every((surface) => contrastRatio(color, surface) >= 4.5));
  return readable ?? candidates.at(-1) ?? candidates[0];
}
