const TURNS_LETTERS = /[\u202A-\u202E\u2066-\u2069]/;

/** A name for a sentence. One with signs that turn letters round would turn the words after it, too. */
export const nameInText = (name: string): string =>
  TURNS_LETTERS.test(name) ? `\u2068${name.replace(/[\u2066-\u2069]/g, '')}\u2069` : name;
