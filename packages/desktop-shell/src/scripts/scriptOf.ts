type Argument = ((...values: never[]) => unknown) | object | string | number | boolean | undefined;

/**
 * The text of a script that calls the function with these arguments. The function runs in a page, so it refers to
 * nothing outside itself; what it needs comes as an argument, other functions included.
 */
export function scriptOf(pageFunction: (...values: never[]) => unknown, ...values: Argument[]): string {
  const texts = values.map((value) => (typeof value === 'function' ? `(${value.toString()})` : JSON.stringify(value)));
  return `(${pageFunction.toString()})(${texts.join(',')})`;
}
