/** `github-mcp` becomes "Github MCP". */
export function humanizeItemName(id: string): string {
  // Empty pieces are dropped, so `-a__b` gives "A b" without stray spaces. Later words keep their
  // case.
  const words = id.split(/[-_]/).filter(Boolean);
  return words
    .map((word, index) => {
      if (word.toLowerCase() === 'mcp') return 'MCP';
      return index === 0 ? word.charAt(0).toLocaleUpperCase() + word.slice(1) : word;
    })
    .join(' ');
}
