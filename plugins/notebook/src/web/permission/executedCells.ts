/** Names the cells that a request wants to run; undefined for one that names none. */
export function executedCells({
  action,
  all_cells: isAll,
  cell_numbers: given,
}: Readonly<Record<string, unknown>>): { label: string; value: string } | undefined {
  if (action !== 'execute') return undefined;
  const numbers = (Array.isArray(given) ? given : []).filter((number) => Number.isInteger(number) && number > 0);
  if (isAll === true) {
    return { label: 'Cells', value: `All ${numbers.length} code cell${numbers.length === 1 ? '' : 's'}` };
  }
  if (numbers.length === 0) return undefined;
  return { label: numbers.length === 1 ? 'Cell' : 'Cells', value: numbers.join(', ') };
}
