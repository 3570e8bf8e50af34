/**
 * Types a stylesheet imported with `?raw` as one plain string.
 */
declare module '*.css?raw' {
  const text: string;
  export default text;
}
