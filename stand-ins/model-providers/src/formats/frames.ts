// What all formats share when they write an answer.
let counter = 0;
const LETTERS = 'abcdefghijklmnopqrstuvwxyz0123456789';

/** Letters and digits that no other id has. */
export function uniqueLetters(length: number): string {
  counter += 1;
  const random = Array.from({ length }, () => LETTERS[Math.floor(Math.random() * LETTERS.length)]).join('');
  return (counter.toString(36).padStart(4, '0') + random).slice(0, length);
}

/** Cuts a text into pieces as models send them. No character is cut in two. */
export function pieces(text = '', size = 14): string[] {
  const characters = Array.from(text);
  const count = Math.ceil(characters.length / size);
  return Array.from({ length: count }, (_, index) => characters.slice(index * size, (index + 1) * size).join(''));
}

export const dataFrame = (data: object): string => `data: ${JSON.stringify(data)}\n\n`;
export const eventFrame = (event: { type: string; [field: string]: unknown }): string =>
  `event: ${event.type}\ndata: ${JSON.stringify(event)}\n\n`;

export type Content = string | readonly { text?: string }[] | null;

/** The texts in a message, whose content is one text or a list of parts. */
export const textOf = (content: Content | undefined): string =>
  typeof content === 'string' ? content : (content ?? []).map(({ text = '' }) => text).join('\n');

export const argumentsOf = (input: unknown): string => (typeof input === 'string' ? input : JSON.stringify(input));
