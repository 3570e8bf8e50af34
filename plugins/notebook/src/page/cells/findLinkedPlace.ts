/** People write the name of a heading in several ways: "#3.-Results" and "#3-results" both mean "3. Results". */
const plain = (text: string) =>
  text
    .toLowerCase()
    .match(/[\p{L}\p{N}]+/gu)
    ?.join('-') ?? '';

/** Where a link within the notebook leads: to a footnote of the same cell, or to a heading by its words. */
export function findLinkedPlace(link: HTMLAnchorElement): Element | undefined {
  const name = link.hash.slice(1);
  const footnote = link.closest('[data-cell]')?.querySelector(`[id="${CSS.escape(name)}"]`);
  if (footnote) return footnote;
  const wanted = plain(decode(name));
  const headings = document.querySelectorAll('[data-cell] :is(h1, h2, h3, h4, h5, h6)');
  return wanted === '' ? undefined : [...headings].find((heading) => plain(heading.textContent) === wanted);
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
