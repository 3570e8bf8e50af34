/*
 * Checks what is found out about a computer: its hardware profile, how often that is read, the
 * memory its graphics use, and how often that is sampled. The profile cases go through one table,
 * where made-up facts enter the builder and the main fields of the result are compared. The
 * readers get fake sources that count their calls, so caching shows in the counts. Time is a plain
 * variable, so no test has to wait.
 */
import { describe, expect, it, test } from 'vitest';
import { buildHardwareProfile, type GraphicsController, type HardwareFacts } from './buildHardwareProfile';
import { createHardwareProfileReader } from './createHardwareProfileReader';
import { createResourceUsageReader, sumGpuMemory } from './createResourceUsageReader';

const GIB = 2 ** 30;

interface Machine {
  cpu?: string;
  system?: string;
  memoryGib?: number;
  platform?: NodeJS.Platform;
  controllers?: GraphicsController[];
}

/**
 * A case names only what matters to it; the rest is a Linux computer with 32 GiB, no graphics and
 * an unnamed processor.
 */
const factsOf = ({ cpu = '', system = '', memoryGib = 32, platform = 'linux', controllers = [] }: Machine) =>
  ({
    system: { manufacturer: '', model: system },
    cpu: { brand: cpu, manufacturer: '' },
    memoryBytes: memoryGib * GIB,
    controllers,
    platform,
  }) satisfies HardwareFacts;

describe('the hardware profile', () => {
  // The expected GiB are the card's own for a dedicated card and the computer's for the other
  // kinds. Card sizes are given in MiB, so 24,576 becomes 24. The RTX 4060 Laptop reports no size
  // and still gets 8, although the computer has 4. A null bandwidth stands for a card whose speed
  // is not known.
  it.each<[string, Machine, [name: string, kind: string, accelerator: string, gib: number, bandwidth: number | null]]>([
    ['an Apple chip', { platform: 'darwin', cpu: 'M4 Ultra' }, ['Apple M4 Ultra', 'unified-memory', 'metal', 32, 819]],
    [
      'a desktop card',
      { controllers: [{ model: 'NVIDIA GeForce RTX 4090', memoryTotal: 24_576 }] },
      ['NVIDIA GeForce RTX 4090', 'dedicated-gpu', 'cuda', 24, 1008],
    ],
    [
      'the longest of several names',
      { memoryGib: 4, controllers: [{ model: 'NVIDIA GeForce RTX 4060 Laptop GPU' }] },
      ['NVIDIA GeForce RTX 4060 Laptop GPU', 'dedicated-gpu', 'cuda', 8, 256],
    ],
    [
      'an unknown card of a known series',
      { controllers: [{ model: 'NVIDIA T400 4GB', vram: 4096 }] },
      ['NVIDIA T400 4GB', 'dedicated-gpu', 'cuda', 4, null],
    ],
    [
      'graphics that share the memory, beside a small card',
      {
        controllers: [
          { model: 'NVIDIA GeForce RTX 3060 Laptop GPU', vram: 6144 },
          { model: 'Intel(R) UHD Graphics 630', vram: 256, vramDynamic: true },
        ],
      },
      ['Intel(R) UHD Graphics 630', 'system-memory', 'vulkan', 32, 42],
    ],
    [
      'a name with marks in it',
      { controllers: [{ model: 'Intel(R) Iris(R) Xe Graphics' }] },
      ['Intel(R) Iris(R) Xe Graphics', 'system-memory', 'vulkan', 32, 68],
    ],
    [
      'a computer known by its chip',
      { memoryGib: 128, controllers: [{ model: 'NVIDIA GB10' }] },
      ['DGX Spark', 'unified-memory', 'cuda', 128, 273],
    ],
    [
      'a computer known by its processor',
      { memoryGib: 128, cpu: 'AMD Ryzen AI MAX+ 395' },
      ['Ryzen AI MAX+ 395', 'unified-memory', 'vulkan', 128, 256],
    ],
    ['a processor that is called like a card', { cpu: 'A10-7850K' }, ['A10-7850K', 'system-memory', 'cpu', 32, 50]],
    ['a phone', { controllers: [{ model: 'Adreno (TM) 750' }] }, ['Adreno (TM) 750', 'mobile', 'vulkan', 32, 77]],
    [
      'a board',
      { memoryGib: 7.8, system: 'Raspberry Pi 5 Model B Rev 1.0' },
      ['Raspberry Pi 5 (8 GB)', 'system-memory', 'cpu', 7.8, 32],
    ],
    [
      'a card without a name',
      { controllers: [{ vendor: 'Matrox', vram: 65_536 }] },
      ['Matrox GPU', 'dedicated-gpu', 'vulkan', 64, null],
    ],
    ['a server', { cpu: 'AMD EPYC 7763' }, ['AMD EPYC 7763', 'system-memory', 'cpu', 32, 50]],
  ])('describes %s', (_, machine, [name, kind, accelerator, gib, memoryBandwidthGBps]) => {
    // The board keeps the 7.8 GiB that were measured, even though its name is rounded to 8 GB.
    expect(buildHardwareProfile(factsOf(machine))).toMatchObject({
      name,
      kind,
      accelerator,
      memoryTotalBytes: gib * GIB,
      memoryBandwidthGBps,
    });
  });

  it('is read once, and again only after a failure', async () => {
    let readings = 0;
    const reader = createHardwareProfileReader(async () => {
      readings += 1;
      if (readings === 1) throw new Error('Busy.');
      return factsOf({ cpu: 'x' });
    });
    await expect(reader.read()).rejects.toThrow('Busy.');
    // Compares identity, not content: both reads must give the very same object. If the failure
    // had been kept, the first of them would reject.
    expect(await reader.read()).toBe(await reader.read());
    // One reading that failed and one that succeeded; the later read adds none.
    expect(readings).toBe(2);
  });
});

// A card counts only if its use can be told, from a total with either the used or the free memory.
// For the two cards that is 1024 + (8192 - 6144) = 3072 MiB, or 3 GiB. Use above the total is cut
// to the total, so 9000 of 8192 gives 8 GiB.
test.each([
  ['no card', [], null, null],
  ['cards that do not tell', [{ memoryTotal: 8192 }, { memoryUsed: 1 }], null, null],
  [
    'two cards',
    [
      { memoryTotal: 8192, memoryUsed: 1024 },
      { memoryTotal: 8192, memoryFree: 6144 },
    ],
    3,
    16,
  ],
  ['a card that uses more than it has', [{ memoryTotal: 8192, memoryUsed: 9000 }], 8, 8],
])('the memory of %s', (_, controllers, used, total) => {
  // Null passes through unchanged, since unknown memory must not turn into zero bytes.
  const inBytes = (gib: number | null) => gib && gib * GIB;
  expect(sumGpuMemory(controllers)).toEqual({ used: inBytes(used), total: inBytes(total) });
});

test('the usage of this computer is read, and its graphics at most every five seconds', async () => {
  let time = 0;
  let samples = 0;
  const reader = createResourceUsageReader({
    platform: 'linux',
    now: () => time,
    async readGpu() {
      samples += 1;
      return { used: 9, total: 8 };
    },
  });
  const { system } = await reader.read();
  // The sample claims 9 of 8 bytes, so the reader has to limit it to the total.
  expect(system).toMatchObject({ gpuMemoryUsedBytes: 8, gpuMemoryTotalBytes: 8 });
  // These figures come from the computer that runs the test, so only their bounds can be checked.
  expect(system.memoryUsedBytes).toBeGreaterThan(0);
  expect(system.memoryUsedBytes).toBeLessThan(system.memoryTotalBytes);
  time = 4999;
  // Two reads at once, one millisecond before the sample expires, must both do with the first one.
  await Promise.all([reader.read(), reader.read()]);
  expect(samples).toBe(1);
  // The limit itself already counts as expired: at exactly 5000 ms a new sample is taken.
  time = 5000;
  await reader.read();
  expect(samples).toBe(2);
});
