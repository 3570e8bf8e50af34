/*
 * Checks the estimate of how well a model runs on a computer, from the name of a quantization up
 * to the final grade. Small builders make a catalog model and a hardware profile out of the few
 * numbers that count. The expected values are worked out from the formulas, so a changed constant
 * there shows up here.
 */
import { expect, it, test } from 'vitest';
import { CatalogModel, type HardwareProfile } from '../contracts';
import { bytesPerWeight, estimateModelFit, pickDefaultQuantization } from './modelFit';

const GIB = 2 ** 30;

/**
 * The file size is a mere 1 byte because the estimate goes by parameters and method, not by size.
 */
const modelWith = (billions: number, methods: string[], activeBillions?: number) =>
  CatalogModel.parse({
    id: 'm',
    name: 'M',
    description: '',
    numParameters: billions * 1e9,
    ...(activeBillions !== undefined && { activeParameters: activeBillions * 1e9 }),
    modelType: '',
    publisher: '',
    libraryName: '',
    license: '',
    contextWindowSize: 0,
    quantizations: methods.map((method) => ({ id: method, method, sizeBytes: 1, sha256: 'a'.repeat(64) })),
  });

/**
 * Without its own value the system's memory equals the card's, and then a model cannot spill over.
 */
const machine = (
  kind: HardwareProfile['kind'],
  memoryGib: number,
  memoryBandwidthGBps: number | null,
  systemGib = memoryGib,
): HardwareProfile => ({
  name: '',
  kind,
  accelerator: 'cpu',
  memoryTotalBytes: memoryGib * GIB,
  systemMemoryTotalBytes: systemGib * GIB,
  memoryBandwidthGBps,
});

test.each([
  ['Q4_K_M', 0.5],
  ['UD-Q4_K_XL', 0.5],
  ['q4-0', 0.5],
  ['IQ2_XXS', 0.3125],
  ['Q8_0', 1],
  ['BF16', 2],
  ['fp32', 4],
  ['MXFP4', null],
  ['Q7_0', null],
  ['TQ1_0', null],
  ['Q4K', null],
])('a weight in %s takes %s bytes', (method, bytes) => {
  expect(bytesPerWeight(method)).toBe(bytes);
});

// Q4_0 and IQ4_XS tie in distance and rank, so the alphabet decides. Q3 is 0.0625 from the target
// and Q5 0.125, so Q3 wins.
test.each([
  [['Q4_0', 'IQ4_XS', 'q4-k-m', 'Q8_0'], 'q4-k-m'],
  [['Q4_0', 'IQ4_XS'], 'IQ4_XS'],
  [['Q5_K_M', 'Q3_K_S', 'MXFP4'], 'Q3_K_S'],
  [['MXFP4'], undefined],
])('of %j the default is %s', (methods, method) => {
  expect(pickDefaultQuantization(modelWith(8, methods))?.method).toBe(method);
});

it.each([
  [
    'a good card',
    modelWith(8, ['Q4_0', 'Q4_K_M', 'Q8_0']),
    machine('dedicated-gpu', 24, 1008),
    4.6,
    [122, 184],
    96,
    'S',
    'Runs Great',
  ],
  ['no card', modelWith(8, ['Q4_K_M']), machine('system-memory', 16, 50), 4.6, [6, 10], 52, 'C', 'Tight Fit'],
  [
    'a small card',
    modelWith(14, ['Q4_K_M']),
    machine('dedicated-gpu', 8, 272, 32),
    7.7,
    [20, 30],
    32,
    'D',
    'Barely Runs',
  ],
] as const)('tells how a model runs on %s', (_, model, profile, gib, range, score, grade, label) => {
  // On the good card 8 billion weights take 4.1 GiB with overhead, plus 0.5, so 4.6. The speed is
  // 1008 / 4.6 * 0.7 = 153, and the range is 80 to 120 percent of it.
  const estimate = estimateModelFit(model, profile);
  expect(estimate).toMatchObject({ estimatedTokensPerSecond: range, score, grade, fitLabel: label });
  expect((estimate?.memoryRequiredBytes ?? 0) / GIB).toBeCloseTo(gib);
});

it('has no estimate for what cannot run, and no speed where the memory is unknown', () => {
  // Needs 15.9 GiB. Unified memory of 16 GiB lends only 12, while the card with 12 may borrow 22.4
  // from the system.
  const sparse = modelWith(30, ['Q4_K_M'], 3);
  expect(estimateModelFit(sparse, machine('unified-memory', 16, 100))).toBeNull();
  // It spills into the system's memory, but each token reads little of it.
  expect(estimateModelFit(sparse, machine('dedicated-gpu', 12, 360, 32))).toMatchObject({ fitLabel: 'Runs Slowly' });
  // With no parameters only the fixed half GiB is left.
  expect(estimateModelFit(modelWith(0, ['F16']), machine('mobile', 8, null))).toMatchObject({
    memoryRequiredBytes: GIB / 2,
    estimatedTokensPerSecond: null,
    estimatedTokensPerSecondCenter: null,
  });
});
