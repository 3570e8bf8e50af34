import { checkEnum, describeValue, requireNumber, throwTovrelError, type Hints } from '../checks';

export interface LabelPlacement {
  /** Where it stands, seen from its point. 'center' by default. */
  place: 'center' | 'above' | 'below' | 'left' | 'right';
  /** From there, in CSS pixels. None by default. */
  offset: [x: number, y: number];
  /** Of its element, for its look. */
  className: string;
  /** The higher one stays where labels overlap. 0 by default. */
  priority: number;
  /** What becomes of it where another one covers it. 'hide' by default. */
  overlap: 'hide' | 'dim' | 'show';
  /** Things in front of the point count as covering. False by default. */
  occlude: boolean;
  /** A line from the point to the label. False by default. */
  leader: boolean;
  /** The label sits at that edge of the view, level with its point. */
  edge: 'left' | 'right' | null;
  /** Shown only where a unit of the scene has at least so many CSS pixels. 0 by default: always. */
  minScale: number;
}

/** The labels of an instanced mesh. */
export interface InstanceLabels<Row = unknown> extends Omit<LabelPlacement, 'priority'> {
  /** Null for an instance without a label. */
  text: (datum: Row, index: number) => string | null | undefined;
  /** Of the instance. By default its top. */
  at: 'top' | 'center';
  priority: number | ((datum: Row, index: number) => number);
}
export type InstanceLabelsOptions<Row = unknown> = Partial<InstanceLabels<Row>> & Pick<InstanceLabels<Row>, 'text'>;
export type InstanceLabelsInput<Row = unknown> = InstanceLabelsOptions<Row> | readonly InstanceLabelsOptions<Row>[];

export const PLACEMENT_KEYS: readonly string[] = [
  'place',
  'offset',
  'className',
  'priority',
  'overlap',
  'occlude',
  'leader',
  'edge',
  'minScale',
];

const LEADER = 'use leader: true - a line from the point to the label';
const EDGE = "use edge: 'left' | 'right' - the label sits at that edge of the view, level with its point";
export const LABEL_HINTS: Hints = {
  line: LEADER,
  callout: "use leader: true, with edge: 'left' | 'right' to line the labels up down the side",
  column: EDGE,
  align: EDGE,
  pointer: LEADER,
  anchor: "use place: 'center' | 'above' | 'below' | 'left' | 'right' (where the label goes)",
  zIndex: "use 'priority': higher stays when labels overlap",
  minZoom: "use 'minScale': CSS pixels to one world unit at the label's point",
  lod: "use 'minScale': the label shows when zoomed in at least this far (CSS pixels to one world unit)",
  collision: "use overlap: 'hide' | 'dim' | 'show'",
};
const INSTANCE_HINTS: Hints = {
  ...LABEL_HINTS,
  position: 'labels per instance sit on their instance - offset moves them in pixels',
};

function readOffset(owner: string, value: unknown): [number, number] {
  if (value === undefined) return [0, 0];
  if (Array.isArray(value) && value.length === 2 && value.every(Number.isFinite)) return [value[0], value[1]];
  return throwTovrelError(owner, `'offset' must be [x, y] in pixels, got ${describeValue(value)}`);
}

export function parseLabelPlacement(owner: string, options: Partial<LabelPlacement>): LabelPlacement {
  const minScale = requireNumber(owner, 'minScale', options.minScale ?? 0);
  if (minScale < 0) {
    throwTovrelError(owner, `'minScale' is CSS pixels to one world unit, 0 or more, got ${minScale}`);
  }
  return {
    place: checkEnum(owner, 'place', options.place ?? 'center', ['center', 'above', 'below', 'left', 'right']),
    offset: readOffset(owner, options.offset),
    className: options.className ? String(options.className) : '',
    priority: requireNumber(owner, 'priority', options.priority ?? 0),
    overlap: checkEnum(owner, 'overlap', options.overlap ?? 'hide', ['hide', 'dim', 'show']),
    occlude: Boolean(options.occlude),
    leader: Boolean(options.leader),
    edge: options.edge == null ? null : checkEnum(owner, 'edge', options.edge, ['left', 'right']),
    minScale,
  };
}

/** Always a list, whether one record or several were given. */
export function parseInstanceLabels(
  owner: string,
  value: InstanceLabelsInput | null | undefined,
): InstanceLabels | InstanceLabels[] | null {
  if (value == null) return null;
  if (!Array.isArray(value)) return parseEntry(owner, value as InstanceLabelsOptions);
  if (value.length === 0) {
    throwTovrelError(owner, "'labels' as a list needs at least one { text: (datum, index) => string, ... }");
  }
  return value.map((entry: InstanceLabelsOptions) => parseEntry(owner, entry));
}

function parseEntry(owner: string, entry: InstanceLabelsOptions): InstanceLabels {
  if (typeof entry !== 'object' || entry === null || typeof entry.text !== 'function') {
    const expected = "'labels' must be { text: (datum, index) => string, ... }";
    throwTovrelError(owner, `${expected}, got ${describeValue(entry)}`);
  }
  const keys = ['text', 'at', ...PLACEMENT_KEYS];
  const wrong = Object.keys(entry).find((key) => !keys.includes(key));
  if (wrong !== undefined) {
    const help = INSTANCE_HINTS[wrong] ?? `expected ${keys.join(', ')}`;
    throwTovrelError(owner, `unknown labels option '${wrong}' - ${help}`);
  }
  const at = checkEnum(owner, 'labels.at', entry.at ?? 'top', ['top', 'center']);
  const { priority, ...rest } = entry;
  if (typeof priority !== 'function')
    return { ...parseLabelPlacement(owner, { ...rest, priority }), text: entry.text, at };
  return { ...parseLabelPlacement(owner, rest), priority, text: entry.text, at };
}

export function placementOf(value: LabelPlacement): LabelPlacement {
  const { place, offset, className, priority, overlap, occlude, leader, edge, minScale } = value;
  return { place, offset: [...offset], className, priority, overlap, occlude, leader, edge, minScale };
}

/** What differs from a label that nobody placed. */
export function placementToJSON(value: LabelPlacement): Record<string, unknown> {
  const usual = parseLabelPlacement('', {});
  const entries = Object.entries(placementOf(value));
  return Object.fromEntries(
    entries.filter(([key, own]) => JSON.stringify(own) !== JSON.stringify(usual[key as keyof LabelPlacement])),
  );
}
