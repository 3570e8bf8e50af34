/** People write the name of a heading in several ways: "#3.-Results" and "#3-results" both mean "3. Results". */
const plain = (text: string) =>
  text
    .toLowerCase()
    .match(/[\p{L}\p{N}]+/gu)
    ?.join('-') ?? '';

/**
 * Where a link within a text leads: to a footnote, or to a heading by its words. Where the text is a part of a longer
 * one, `whole` holds the headings.
 */
export function findLinkedPlace(
  link: HTMLAnchorElement,
  text: ParentNode | null,
  whole: ParentNode | null = text,
): Element | undefined {
  const name = decode(link.hash.slice(1));
  const footnote = text?.querySelector(`[id="${CSS.escape(name)}"]`);
  if (footnote) return footnote;
  const wanted = plain(name);
  const headings = whole?.querySelectorAll('h1, h2, h3, h4, h5, h6') ?? [];
  return wanted === '' ? undefined : [...headings].find((heading) => plain(heading.textContent) === wanted);
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
