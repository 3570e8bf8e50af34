/*
 * Turns the name a device reports into its memory and bandwidth by finding a row in a table. Names
 * are upper-cased and stripped of marks and extra spaces, then the longest table name found inside
 * them wins. Graphics cards first pass a short list of patterns for aliases, and boards are
 * matched by generation and memory instead. A device that matches nothing gives undefined.
 */
import { APPLE_CHIPS, BOARDS, GPUS, MOBILE_GPUS } from './deviceTables';

export interface GpuSpec {
  name: string;
  /** None where it uses the system's memory. */
  memoryGb: number;
  bandwidthGBps: number;
}

const normalized = (name: string) =>
  name
    .toUpperCase()
    .replace(/\((TM|R)\)/g, '')
    .replace(/\s+/g, ' ')
    .trim();

/** The row with the longest name that stands in the device's own name. */
function findRow<Row extends readonly [string, ...unknown[]]>(rows: readonly Row[], name: string): Row | undefined {
  const text = normalized(name);
  const isIn = (key: string) => {
    const at = text.indexOf(key);
    // "T4" is not in "T400".
    return at >= 0 && !(/\d$/.test(key) && /\d/.test(text[at + key.length] ?? ''));
  };
  let best: Row | undefined;
  for (const row of rows) {
    // The comparison is strict, so of two matching names with the same length the earlier row
    // stays.
    if (row[0].length > (best?.[0].length ?? 0) && isIn(row[0].toUpperCase())) best = row;
  }
  return best;
}

/** Devices that go by several names. */
const SPECIAL: readonly [RegExp, GpuSpec | string][] = [
  [/RTX\s*Spark|\bN1X\b/i, { name: 'RTX Spark N1X', memoryGb: 128, bandwidthGBps: 300 }],
  [/\bGB10(-1(-A)?)?\b/i, 'DGX Spark'],
];

export function lookupGpuSpec(name: string): GpuSpec | undefined {
  const special = SPECIAL.find(([pattern]) => pattern.test(name))?.[1];
  // An object is the finished answer, while a string only replaces the name for the table search
  // below.
  if (typeof special === 'object') return special;
  const row = findRow(GPUS, special ?? name);
  return row && { name: row[0], memoryGb: row[1], bandwidthGBps: row[2] };
}

const withBandwidth = (row: readonly [string, number] | undefined) => row && { name: row[0], bandwidthGBps: row[1] };

export const lookupMobileGpu = (name: string) => withBandwidth(findRow(MOBILE_GPUS, name));
export const lookupAppleChip = (name: string) => withBandwidth(findRow(APPLE_CHIPS, name));

/** The board of that generation whose memory comes closest. */
export function matchRaspberryPiBoard(systemName: string, memoryGib: number) {
  const [, generation] = /Raspberry Pi\s+([45])/i.exec(systemName) ?? [];
  const distance = (board: (typeof BOARDS)[number]) => Math.abs(board.memoryGb - memoryGib);
  // A system that reports 7.8 GiB is 0.2 away from an 8 GB board, so that one comes first.
  const [board] = BOARDS.filter((one) => one.generation === generation).toSorted((a, b) => distance(a) - distance(b));
  return (
    board && {
      name: `Raspberry Pi ${board.generation} (${board.memoryGb} GB)`,
      bandwidthGBps: board.bandwidthGBps,
    }
  );
}
