/** No single result may fill the model's context. */
export const LONGEST_OUTPUT = 100_000;

/** The first characters of a text, without half an emoji at the end: models refuse such text. */
export const startOf = (text: string, length: number): string => text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');

export const endOf = (text: string, length: number): string => text.slice(-length).replace(/^[\uDC00-\uDFFF]/, '');
