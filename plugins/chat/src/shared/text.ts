export const asText = (value: unknown): string => (typeof value === 'string' ? value : '');

export const truncateText = (text: string, maximum = 80): string =>
  text.length <= maximum ? text : `${text.slice(0, maximum - 3)}...`;

export const inOneLine = (text: unknown): string => asText(text).replace(/\s+/g, ' ').trim();

export const pathBasename = (path: string): string =>
  path
    .split('/')
    .filter((segment) => segment !== '')
    .at(-1) ?? path;

export const pluralize = (count: number, word: string, plural = `${word}s`): string =>
  `${count} ${count === 1 ? word : plural}`;

const capitalize = (word: string) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase();

/** A server's name for people: `my-server` is My Server. */
export const titleCaseServer = (server: string): string =>
  server
    .split(/[-_]/)
    .filter((word) => word !== '')
    .map(capitalize)
    .join(' ');

/** A tool's name for people: `createIssue` and `create_issue` are Create issue. */
export function sentenceCaseToolName(name: string): string {
  const words = name
    .replace(/([a-z\d])([A-Z])/g, '$1 $2')
    .split(/[-_\s]+/)
    .filter((word) => word !== '');
  const [first, ...others] = words;
  return first === undefined ? name : [capitalize(first), ...others.map((word) => word.toLowerCase())].join(' ');
}

/** The text of a prompt whose files could not be kept: it names them. */
export function withReattachNote(text: string, names: readonly string[]): string {
  const note = names.length > 0 ? `(Re-attach these files: ${names.join(', ')})` : '';
  return [text, note].filter((part) => part !== '').join('\n\n');
}
