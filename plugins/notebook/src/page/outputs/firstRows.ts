const ROW_END = '</tr>';

/** The first rows of a table that is too long to be drawn whole, and how many come after them. */
export function firstRows(html: string, count: number): { shown: string; hidden: number } {
  const end = html.lastIndexOf('</tbody>');
  let cut = html.indexOf('<tbody');
  for (let left = count; left > 0 && cut >= 0; left--) cut = html.indexOf(ROW_END, cut + 1);
  if (cut < 0 || end < 0) return { shown: html, hidden: 0 };
  cut += ROW_END.length;
  let hidden = 0;
  for (let at = html.indexOf(ROW_END, cut); at >= 0 && at < end; at = html.indexOf(ROW_END, at + 1)) hidden++;
  return hidden === 0 ? { shown: html, hidden } : { shown: html.slice(0, cut) + html.slice(end), hidden };
}
