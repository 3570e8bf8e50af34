import type { CatalogModel, CatalogQuantization, HardwareProfile } from '../contracts';

const GIB = 2 ** 30;

/** What a model needs beside its weights. */
const BASE_OVERHEAD_GIB = 0.5;
const WEIGHT_OVERHEAD = 1.1;

/** GB/s for the part of a model that a graphics card has no room for. */
const SPILL_BANDWIDTH = 50;

const PREFERRED_METHOD = 'Q4_K_M';
const TARGET_BYTES_PER_WEIGHT = 0.5;

export type FitStatus = 'can-run' | 'tight' | 'can-run-slow' | 'cannot-run';
export type FitGrade = 'S' | 'A' | 'B' | 'C' | 'D' | 'F';
export type ModelFit = 'runs-great' | 'runs-well' | 'tight-fit' | 'runs-slowly';

/** How well a model runs on a computer, in the form that is offered by default. */
export interface ModelFitEstimate {
  fit: ModelFit;
  /** Shown to the person. */
  fitLabel: string;
  status: FitStatus;
  grade: FitGrade;
  /** 0 to 102; higher is better. */
  score: number;
  quantization: CatalogQuantization;
  /** From and to; null where the computer's memory is unknown. */
  estimatedTokensPerSecond: [number, number] | null;
  estimatedTokensPerSecondCenter: number | null;
  memoryRequiredBytes: number;
}

const BYTES_BY_BITS: Readonly<Record<string, number>> = { 2: 0.3125, 3: 0.4375, 4: 0.5, 5: 0.625, 6: 0.75, 8: 1 };

export const normalizeQuantizationMethod = (method: string): string => method.trim().toUpperCase().replaceAll('-', '_');

/** How much memory each parameter takes; null for a method that is not known. */
export function bytesPerWeight(method: string): number | null {
  const name = normalizeQuantizationMethod(method);
  if (/F(P)?32/.test(name)) return 4;
  if (/F(P)?16/.test(name)) return 2;
  const [, bits = ''] = /(?<![A-Z0-9])I?Q(\d+)(?![A-Z0-9])/.exec(name) ?? [];
  return BYTES_BY_BITS[bits] ?? null;
}

const SUFFIX_RANKS: Readonly<Record<string, number>> = { _L: 30, _M: 20, _S: 10 };

/** Orders quantizations by their precision. */
export function quantizationRank(method: string): number {
  const bytes = bytesPerWeight(method);
  return bytes === null ? 0 : bytes * 800 + (SUFFIX_RANKS[normalizeQuantizationMethod(method).slice(-2)] ?? 0);
}

/** The form of a model that most people want: a good balance of size and quality. */
export function pickDefaultQuantization({ quantizations }: CatalogModel): CatalogQuantization | null {
  const known = quantizations.flatMap((quantization) => {
    const bytes = bytesPerWeight(quantization.method);
    if (bytes === null) return [];
    const isPreferred = normalizeQuantizationMethod(quantization.method) === PREFERRED_METHOD;
    return [
      {
        quantization,
        distance: isPreferred ? -1 : Math.abs(bytes - TARGET_BYTES_PER_WEIGHT),
        rank: quantizationRank(quantization.method),
      },
    ];
  });
  const [best] = known.toSorted(
    (one, other) =>
      one.distance - other.distance ||
      other.rank - one.rank ||
      one.quantization.method.localeCompare(other.quantization.method),
  );
  return best?.quantization ?? null;
}

export const hasEstimableQuantization = (model: CatalogModel): boolean => pickDefaultQuantization(model) !== null;

/** The memory that a model needs while it runs. */
export function estimateMemoryRequired(
  { numParameters }: Pick<CatalogModel, 'numParameters'>,
  { method }: Pick<CatalogQuantization, 'method'>,
): number | null {
  const bytes = bytesPerWeight(method);
  if (bytes === null) return null;
  const gib = (numParameters * bytes * WEIGHT_OVERHEAD) / GIB + BASE_OVERHEAD_GIB;
  return Math.round((Math.round(gib * 10) / 10) * GIB);
}

/** The share of the memory that models can have, where it is not a card's own. */
const USABLE_SHARE = { 'unified-memory': 0.75, mobile: 0.55, 'system-memory': 0.7 };

export function classifyMemoryFit(requiredGib: number, profile: HardwareProfile): FitStatus {
  const memory = profile.memoryTotalBytes / GIB;
  if (profile.kind === 'dedicated-gpu') {
    const systemMemory = profile.systemMemoryTotalBytes / GIB;
    if (requiredGib <= memory * 0.85) return 'can-run';
    if (requiredGib <= memory * 1.1) return 'tight';
    return systemMemory > memory && requiredGib <= memory + systemMemory * 0.7 ? 'can-run-slow' : 'cannot-run';
  }
  const usable = memory * USABLE_SHARE[profile.kind];
  if (requiredGib <= usable * 0.7) return 'can-run';
  return requiredGib <= usable ? 'tight' : 'cannot-run';
}

/** Each token reads all active parameters once, so the speed follows from the memory's. */
export function estimateTokensPerSecond(
  { numParameters, activeParameters = numParameters }: Pick<CatalogModel, 'numParameters' | 'activeParameters'>,
  requiredGib: number,
  profile: HardwareProfile,
): number | null {
  const { kind, memoryBandwidthGBps: bandwidth } = profile;
  if (bandwidth === null) return null;
  const active = Math.min(activeParameters, numParameters);
  const share = active > 0 && numParameters > 0 ? active / numParameters : 1;
  const readGib = share < 1 ? Math.max(0.5, requiredGib * share) : requiredGib;
  const memory = profile.memoryTotalBytes / GIB;
  if (kind === 'dedicated-gpu' && requiredGib > memory) {
    const onCard = Math.min(1, memory / requiredGib);
    const combined = 1 / (onCard / bandwidth + (1 - onCard) / SPILL_BANDWIDTH);
    return Math.max(1, Math.round((combined / readGib) * 0.7 * 0.85));
  }
  const efficiency = { mobile: 0.4, 'unified-memory': 0.65, 'dedicated-gpu': 0.7, 'system-memory': 0.7 }[kind];
  return Math.round((bandwidth / readGib) * efficiency);
}

export function memoryUsePercent(requiredGib: number, { memoryTotalBytes }: HardwareProfile): number {
  return Math.round((requiredGib / (memoryTotalBytes / GIB)) * 100);
}

type Points = readonly (readonly [at: number, points: number])[];

const SPEED_POINTS: Points = [
  [0, 0],
  [5, 15],
  [10, 35],
  [20, 55],
  [40, 80],
  [80, 100],
];
const MEMORY_POINTS: Points = [
  [20, 100],
  [40, 75],
  [60, 45],
  [80, 20],
  [100, 0],
];

/** On the line through the points; before the first and after the last it stays level. */
function pointsAt(line: Points, value: number): number {
  const index = line.findIndex(([at]) => value <= at);
  const next = line[index];
  const before = line[index - 1];
  if (!next) return line.at(-1)?.[1] ?? 0;
  if (!before) return next[1];
  return before[1] + ((next[1] - before[1]) * (value - before[0])) / (next[0] - before[0]);
}

const STATUS_FACTORS = { 'cannot-run': 0, 'can-run-slow': 0.6, tight: 0.75, 'can-run': 1 };

export function scoreModelFit(
  status: FitStatus,
  tokensPerSecond: number | null,
  billionParameters: number,
  memoryPercent: number,
): number {
  const unknownSpeed = status === 'can-run' ? 45 : 20;
  const speed = tokensPerSecond === null ? unknownSpeed : pointsAt(SPEED_POINTS, tokensPerSecond);
  const memory = pointsAt(MEMORY_POINTS, memoryPercent);
  // Of two that run equally well, the larger one is the better model.
  const size = Math.min(12, 2 * Math.log2(billionParameters + 1));
  return Math.round((speed * 0.55 + memory * 0.35 + size) * STATUS_FACTORS[status]);
}

const GRADES: readonly [from: number, grade: FitGrade][] = [
  [85, 'S'],
  [70, 'A'],
  [55, 'B'],
  [40, 'C'],
  [20, 'D'],
];

export function fitGrade(score: number, status: FitStatus): FitGrade {
  if (status === 'cannot-run') return 'F';
  if (status === 'can-run-slow') return score >= 40 ? 'C' : 'D';
  return GRADES.find(([from]) => score >= from)?.[1] ?? 'F';
}

const LABELS: Readonly<Record<FitGrade, { fit: ModelFit; fitLabel: string }>> = {
  S: { fit: 'runs-great', fitLabel: 'Runs Great' },
  A: { fit: 'runs-well', fitLabel: 'Runs Well' },
  B: { fit: 'runs-well', fitLabel: 'Decent' },
  C: { fit: 'tight-fit', fitLabel: 'Tight Fit' },
  D: { fit: 'tight-fit', fitLabel: 'Barely Runs' },
  F: { fit: 'tight-fit', fitLabel: 'Too Heavy' },
};

export const fitLabel = (status: FitStatus, grade: FitGrade): { fit: ModelFit; fitLabel: string } =>
  status === 'can-run-slow' ? { fit: 'runs-slowly', fitLabel: 'Runs Slowly' } : LABELS[grade];

/** Null when the model cannot run here, or comes in no form that is known. */
export function estimateModelFit(model: CatalogModel, profile: HardwareProfile): ModelFitEstimate | null {
  const quantization = pickDefaultQuantization(model);
  const memoryRequiredBytes = quantization && estimateMemoryRequired(model, quantization);
  if (!quantization || memoryRequiredBytes === null) return null;
  const requiredGib = memoryRequiredBytes / GIB;
  const status = classifyMemoryFit(requiredGib, profile);
  if (status === 'cannot-run') return null;
  const speed = estimateTokensPerSecond(model, requiredGib, profile);
  const score = scoreModelFit(status, speed, model.numParameters / 1e9, memoryUsePercent(requiredGib, profile));
  const grade = fitGrade(score, status);
  const near = (factor: number) => Math.max(1, Math.round((speed ?? 0) * factor));
  return {
    ...fitLabel(status, grade),
    status,
    grade,
    score,
    quantization,
    estimatedTokensPerSecond: speed === null ? null : [near(0.8), near(1.2)],
    estimatedTokensPerSecondCenter: speed,
    memoryRequiredBytes,
  };
}
