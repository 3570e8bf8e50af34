/**
 * Takes a plan's Markdown apart for display: its title, its body without the title, and a short
 * preview. The functions go line by line and share one pattern for headings.
 */
const HEADING = /^ {0,3}#{1,6}\s+(.*)$/;

const headingOf = (line: string | undefined): string | undefined => HEADING.exec(line ?? '')?.[1]?.trim();

export function planTitle(markdown: string): string | null {
  const title = markdown
    .split(/\r?\n/)
    .map(headingOf)
    .find((heading) => heading !== undefined);
  // A first heading with no text gives null, and later headings are not tried.
  return title || null;
}

function withoutBlankStart(lines: readonly string[]): readonly string[] {
  const first = lines.findIndex((line) => line.trim() !== '');
  return first === -1 ? [] : lines.slice(first);
}

/** The plan without its title, and without the heading "Summary" below it. */
export function planBody(markdown: string): string {
  const lines = markdown.trimEnd().split(/\r?\n/);
  // A heading is removed only from the very first line, although planTitle accepts one further
  // down.
  const untitled = withoutBlankStart(headingOf(lines[0]) === undefined ? lines : lines.slice(1));
  const isSummary = headingOf(untitled[0])?.toLowerCase() === 'summary';
  return (isSummary ? withoutBlankStart(untitled.slice(1)) : untitled).join('\n');
}

/** The first lines of the plan; blank ones do not count. */
export function planPreviewLines(markdown: string, maxLines = 8): string {
  const lines = planBody(markdown)
    .trimEnd()
    .split('\n')
    .map((line) => line.trimEnd());
  let filled = 0;
  // Finds the first line beyond the limit. With a limit of 2, "One", blank, "Two", "Three" is cut
  // before "Three".
  const end = lines.findIndex((line) => line !== '' && ++filled > maxLines);
  const preview = (end === -1 ? lines : lines.slice(0, end)).join('\n').trimEnd();
  if (preview === '') return planTitle(markdown) ?? 'Plan preview unavailable.';
  return end === -1 ? preview : `${preview}\n\n...`;
}
