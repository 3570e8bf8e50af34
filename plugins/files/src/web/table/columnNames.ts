import { type DataGrid, GridElement, type View, type ViewerElement, viewerModule } from './perspective';

const UNSEEN = '\u200B';

/** The column with the numbers of the file's rows. Its head is empty. */
export const ROW_NUMBERS = UNSEEN;

/** A name for each column, also where headings are alike or empty. Nobody sees in what they differ. */
export function namesOf(headings: readonly string[]): string[] {
  // The last three are columns of the engine.
  const names = new Set(['', ROW_NUMBERS, '__ID__', '__ROW_PATH__', '__GROUPING_ID__']);
  return headings.map((heading) => {
    let name = heading;
    while (names.has(name)) name += UNSEEN;
    names.add(name);
    return name;
  });
}

// The grid keeps what it knows of columns in JavaScript objects, by their names. There whole numbers come first, a column
// "constructor" seems to be everywhere, and "|" divides the names of groups. So such columns have other names within the
// grid. All around it, in its settings and in what is copied or exported, each has the name of its heading.
const MARK = '\u2060';
const BAR = '\u2223';

const isUnfit = (name: string) => /^\d+$|\|/.test(name) || name in Object.prototype;

const nameInGrid = (name: string) => (isUnfit(name) ? MARK + name.replaceAll('|', BAR) : name);

export const headingOf = (name: string): string =>
  name.startsWith(MARK) ? name.slice(MARK.length).replaceAll(BAR, '|') : name;

/** The heading without what keeps it apart from others that are alike. */
export const plainHeadingOf = (name: string): string => headingOf(name).replaceAll(UNSEEN, '');

/** The same value with other names in it. */
function rename<Value>(value: Value, nameOf: (name: string) => string): Value {
  const walk = (part: unknown): unknown => {
    if (typeof part === 'string') return nameOf(part);
    if (Array.isArray(part)) return part.map(walk);
    if (typeof part !== 'object' || part === null) return part;
    return Object.fromEntries(Object.entries(part).map(([name, held]) => [nameOf(name), walk(held)]));
  };
  return walk(value) as Value;
}

const { View, Table } = viewerModule;
const { get_config: configOf } = View.prototype;

for (const [{ prototype }, methods] of [
  [View, ['schema', 'expression_schema', 'get_config', 'to_json']],
  [Table, ['schema']],
] as const) {
  const asked = prototype as unknown as Record<string, (...input: unknown[]) => Promise<unknown>>;
  for (const method of methods) {
    const ask = asked[method]!;
    asked[method] = async function inGrid(...input) {
      return rename(await ask.apply(this, input), nameInGrid);
    };
  }
}

const configs = new WeakMap<View, ReturnType<View['get_config']>>();

/** The names in the text of a view's columns, which keeps their order. */
export async function renameColumns(view: View, text: string): Promise<string> {
  if (!configs.has(view)) configs.set(view, configOf.call(view));
  const { columns, split_by: groups } = await configs.get(view)!;
  if (!columns.some((name) => name !== null && isUnfit(name))) return text;
  return text.replace(/("(?:[^"\\]|\\.)*")(:?)/g, (found, name: string, isKey) => {
    if (!isKey) return found;
    const path = JSON.parse(name) as string;
    const renamed = groups.length > 0 ? path.replace(/[^|]*$/, nameInGrid) : nameInGrid(path);
    return `${JSON.stringify(renamed)}:`;
  });
}

const { restore, activate } = GridElement.prototype;
/** The looks of columns, and how wide they are. */
GridElement.prototype.restore = function inGrid(this: DataGrid, look, columns = {}) {
  restore.call(this, look, rename(columns, nameInGrid));
};
/** Without rows the grid asks for no column, and would not know their headings. */
GridElement.prototype.activate = async function withHeadings(this: DataGrid, view) {
  await activate.call(this, view);
  const { _num_rows: rows, _column_paths: paths, _config: config } = this.model;
  if (rows === 0 && config.split_by.length === 0) paths.push(...config.columns.filter((name) => name !== null));
};

/** What the grid asks of its viewer. */
export function answerGrid(viewer: ViewerElement): void {
  const { restore: change, toggleColumnSettings: openSettings } = viewer;
  let lastChange: Promise<unknown> = Promise.resolve();
  // Those of its class are read-only.
  Object.defineProperties(viewer, {
    restore: {
      value(config: object, ...where: unknown[]) {
        // While its table is replaced, the viewer would forget what else it is told.
        const changed = lastChange.then(() => change.call(viewer, rename(config, headingOf), ...where));
        lastChange = changed.catch(() => {});
        return changed;
      },
    },
    toggleColumnSettings: {
      value: (name: string, ...where: unknown[]) => openSettings.call(viewer, headingOf(name), ...where),
    },
  });
  viewer.addEventListener('perspective-toggle-column-settings', (event) => {
    const { detail } = event as CustomEvent<{ column_name: string | null }>;
    if (detail.column_name) detail.column_name = nameInGrid(detail.column_name);
  });
}
