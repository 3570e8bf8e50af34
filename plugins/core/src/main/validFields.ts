import type { z } from 'zod';

type Shape = Readonly<Record<string, z.ZodType>>;
type Output<Fields extends Shape> = { [Name in keyof Fields]?: z.output<Fields[Name]> };

/** Takes over each field by itself: what is absent or does not fit its schema is left out, and the rest stays. */
export function validFields<Fields extends Shape>(
  shape: Fields,
  values: { readonly [Name in keyof Fields]?: unknown },
): Output<Fields> {
  const kept = Object.entries(shape).flatMap(([name, schema]) => {
    const value = values[name];
    const result = value === undefined ? undefined : schema.safeParse(value);
    return result?.success && result.data !== undefined ? [[name, result.data]] : [];
  });
  return Object.fromEntries(kept) as Output<Fields>;
}

/** The trimmed text, or undefined when nothing is left of it. */
export function filledText(value: unknown): string | undefined {
  return (typeof value === 'string' && value.trim()) || undefined;
}
