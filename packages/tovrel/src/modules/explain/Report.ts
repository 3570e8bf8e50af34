import type { Numbers } from '../../core/math';

/** What a view is like, line by line, and what may be wrong with it. */
export class Report {
  readonly #lines: string[] = [];
  readonly #warnings: string[] = [];

  say(line: string): void {
    this.#lines.push(line);
  }
  warn(text: string): void {
    this.#warnings.push(text);
  }
  /** For what explains the other warnings. */
  warnFirst(text: string): void {
    this.#warnings.unshift(text);
  }
  toString(): string {
    const warnings =
      this.#warnings.length === 0 ? ['No warnings.'] : ['Warnings:', ...this.#warnings.map((w) => `- ${w}`)];
    return [...this.#lines, ...warnings].join('\n');
  }
}

export function formatNumber(value: number): string {
  const size = Math.abs(value);
  if (size >= 10_000 || (size > 0 && size < 0.0001)) return value.toExponential(2);
  return String(Number(size < 0.1 ? value.toPrecision(2) : value.toFixed(2)));
}

/** A text with numbers and vectors in it, as short as they can be read. */
export function words(texts: TemplateStringsArray, ...values: (string | number | Numbers)[]): string {
  const shown = values.map((value) => {
    if (typeof value === 'string') return value;
    return typeof value === 'number' ? formatNumber(value) : `[${Array.from(value, formatNumber).join(', ')}]`;
  });
  return String.raw({ raw: texts }, ...shown);
}
export function countOf(count: number, noun: string): string {
  return `${count} ${noun}${count === 1 ? '' : 's'}`;
}
export function percent(fraction: number): string {
  return `${Math.round(fraction * 100)}%`;
}
