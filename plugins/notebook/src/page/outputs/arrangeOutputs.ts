import type { CellOutput } from '../useCell';

/** How a result is drawn. All but `active` runs nothing. */
export type OutputView =
  | { kind: 'text'; text: string; isWarning?: true; isError?: true }
  | { kind: 'picture'; source: string; name: string; width?: number }
  | { kind: 'table'; html: string }
  | { kind: 'markdown'; text: string }
  | { kind: 'active'; items: ActiveOutput[] };

/** Content that may do anything, so it stays in a frame without rights. */
export interface ActiveOutput {
  type: 'html' | 'script' | 'plot';
  text: string;
}

/** The first of these that a result has is shown. */
const FORMATS = [
  'application/vnd.plotly.v1+json',
  'text/html',
  'image/svg+xml',
  'application/javascript',
  'text/markdown',
  'image/png',
  'image/jpeg',
  'image/gif',
  'image/webp',
  'application/json',
  'text/latex',
  'text/plain',
];

const textOf = (value: unknown): string =>
  Array.isArray(value) ? value.join('') : typeof value === 'string' ? value : JSON.stringify(value, null, 2);

/** A table as pandas writes it, and nothing that could run. It may bring a `<style>`, which the page leaves out. */
const isPlainTable = (html: string) => /<table[^>]*class="[^"]*\bdataframe\b/.test(html) && !/<script/i.test(html);

/** Formulas are not drawn, and what Python says of them is easier to read, where it says more than their type. */
const isUnreadable = (format: string, plain: unknown) =>
  format === 'text/latex' && plain !== undefined && !/^<.* object>$/.test(textOf(plain));

function viewOfData(data: Record<string, unknown>, metadata: Record<string, unknown>): OutputView | undefined {
  const format = FORMATS.find((name) => data[name] !== undefined && !isUnreadable(name, data['text/plain']));
  if (!format) return undefined;
  const text = textOf(data[format]);
  if (format === 'text/html') {
    return isPlainTable(text) ? { kind: 'table', html: text } : { kind: 'active', items: [{ type: 'html', text }] };
  }
  if (format === 'image/svg+xml') return { kind: 'active', items: [{ type: 'html', text }] };
  if (format === 'application/vnd.plotly.v1+json') return { kind: 'active', items: [{ type: 'plot', text }] };
  if (format === 'application/javascript') return { kind: 'active', items: [{ type: 'script', text }] };
  if (format === 'text/markdown') return { kind: 'markdown', text };
  if (format.startsWith('image/')) {
    const { width, alt } = (metadata[format] ?? {}) as { width?: unknown; alt?: unknown };
    return {
      kind: 'picture',
      source: `data:${format};base64,${text.replaceAll(/\s/g, '')}`,
      name: typeof alt === 'string' ? alt : 'Picture',
      ...(typeof width === 'number' && { width }),
    };
  }
  return { kind: 'text', text };
}

/** Python draws a line above each part and spreads its first words over 75 columns, which a pane may not have. */
const tracebackText = (lines: string[]): string =>
  lines
    // oxlint-disable-next-line no-control-regex
    .filter((line) => !/^(?:\x1b\[[\d;]*m)*-+(?:\x1b\[[\d;]*m)*$/.test(line))
    .join('\n')
    .replaceAll(/ {2,}(?=Traceback \()/g, '  ');

function viewOf(output: CellOutput): OutputView | undefined {
  if (output.output_type === 'stream') {
    return { kind: 'text', text: textOf(output.text), ...(output.name === 'stderr' && { isWarning: true }) };
  }
  if (output.output_type === 'error') {
    const { ename, evalue, traceback } = output as { ename: string; evalue: string; traceback?: string[] };
    const text = traceback?.length ? tracebackText(traceback) : `${ename}: ${evalue}`;
    return { kind: 'text', text, isError: true };
  }
  const { data, metadata } = output as { data?: Record<string, unknown>; metadata?: Record<string, unknown> };
  return viewOfData(data ?? {}, metadata ?? {});
}

/** What a call that draws a plot answers, such as `<Axes: xlabel='month'>`. */
const PLOT_OBJECT = /^(?:array\()?[[(]*(?:<(?:Axes|Figure|matplotlib\.)|Text\()/;

/** The picture says it all. */
const isNameOfPicture = (output: CellOutput, outputs: readonly CellOutput[]) => {
  if (output.output_type !== 'execute_result') return false;
  const { 'text/plain': text, ...others } = output.data as Record<string, unknown>;
  const isPicture = ({ output_type: type, data }: CellOutput) =>
    type === 'display_data' && Object.keys(data as object).some((format) => format.startsWith('image/'));
  return Object.keys(others).length === 0 && PLOT_OBJECT.test(textOf(text ?? '')) && outputs.some(isPicture);
};

/**
 * A cell's results in the order in which they are drawn. All that is active shares one frame, at the place of the
 * first: a result can need the script that an earlier one brought.
 */
export function arrangeOutputs(outputs: readonly CellOutput[]): OutputView[] {
  const views: OutputView[] = [];
  let active: ActiveOutput[] | undefined;
  const told = outputs.filter((output) => !isNameOfPicture(output, outputs));
  for (const view of told.map(viewOf)) {
    if (view?.kind === 'active' && active) active.push(...view.items);
    else if (view) {
      if (view.kind === 'active') active = view.items;
      views.push(view);
    }
  }
  return views;
}
