/**
 * Cuts a line of YAML into ordered pieces with a look for each, which the file preview draws as
 * styled spans.
 */
export interface PreviewPart {
  text: string;
  look: 'plain' | 'comment' | 'key' | 'mark';
}

/** One line of YAML in pieces that look different. */
export function previewParts(line: string): PreviewPart[] {
  if (line.trimStart().startsWith('#')) return [{ text: line, look: 'comment' }];
  // “  - numpy=1.26” has no colon, so all behind the marker becomes the value.
  const [, indent = '', marker = '', key = '', colon = '', value = ''] =
    /^(\s*)(- )?(?:([A-Za-z_][\w.-]*)(:\s?))?(.*)$/.exec(line) ?? [];
  const parts: PreviewPart[] = [
    { text: indent, look: 'plain' },
    { text: marker, look: 'mark' },
    { text: key, look: 'key' },
    { text: colon, look: 'mark' },
    { text: value, look: 'plain' },
  ];
  return parts.filter(({ text }) => text !== '');
}
