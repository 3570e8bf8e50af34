/*
 * Measures how much of the processor, memory and graphics is in use. A call to read joins the
 * measurement under way or starts one, which first takes a graphics sample, kept for a few
 * seconds, and then asks for the rest. The sample comes from ioreg on macOS and from
 * systeminformation elsewhere. On Windows the reader also holds a shell open, which dispose
 * releases.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { ResourceUsage } from '../../contracts';

const run = promisify(execFile);
const MIB = 2 ** 20;
const GPU_INTERVAL_MS = 5000;

interface GpuSample {
  used: number | null;
  total: number | null;
}

const NOT_MEASURED: GpuSample = { used: null, total: null };

/**
 * Anything that is not finite becomes 0, so even Infinity gives 0 and not the maximum.
 */
const clamp = (value: number, max: number) => (Number.isFinite(value) ? Math.min(Math.max(value, 0), max) : 0);
const bytes = (value: number) => Math.trunc(clamp(value, Number.MAX_SAFE_INTEGER));

/** What Apple's graphics use of the system's memory. */
async function readAppleGpu(): Promise<GpuSample> {
  const options = { timeout: 2000, maxBuffer: MIB };
  const { stdout } = await run('/usr/sbin/ioreg', ['-r', '-c', 'AGXAccelerator'], options);
  const found = [...stdout.matchAll(/"In use system memory"\s*=\s*(\d+)/g)].map(([, used]) => Number(used));
  // Several entries are not added up: the largest counts. The check for an empty list is needed
  // because Math.max of nothing is -Infinity. The total stays null here, and readUsage puts the
  // system's memory in its place.
  return { used: found.length > 0 ? Math.max(...found) : null, total: null };
}

interface GpuMemory {
  memoryTotal?: number | undefined;
  memoryUsed?: number | undefined;
  memoryFree?: number | undefined;
}

/** All cards together, of those that tell. */
export function sumGpuMemory(controllers: readonly GpuMemory[]): GpuSample {
  const isNumber = (value: number | undefined): value is number => Number.isFinite(value);
  const counted = controllers.flatMap(({ memoryTotal: total, memoryUsed, memoryFree }) => {
    if (!isNumber(total) || total <= 0) return [];
    // Usage can be derived from what is free: 8192 in total with 6144 free gives 2048 used. A card
    // that tells neither is left out of both sums, so used and total cover the same cards.
    const used = isNumber(memoryUsed) ? memoryUsed : isNumber(memoryFree) ? total - memoryFree : undefined;
    return used === undefined ? [] : [{ total, used: clamp(used, total) }];
  });
  if (counted.length === 0) return NOT_MEASURED;
  const sum = (pick: (card: { total: number; used: number }) => number) =>
    Math.trunc(counted.reduce((size, card) => size + pick(card), 0) * MIB);
  return { used: sum(({ used }) => used), total: sum(({ total }) => total) };
}

async function readGpu(platform: NodeJS.Platform): Promise<GpuSample> {
  if (platform === 'darwin') return readAppleGpu();
  const { graphics } = await import('systeminformation');
  return sumGpuMemory((await graphics()).controllers);
}

async function readUsage(gpu: GpuSample, platform: NodeJS.Platform): Promise<ResourceUsage> {
  const { currentLoad, cpuCurrentSpeed, mem } = await import('systeminformation');
  // A question that fails gets zeros, so the others still give an answer.
  const [load, speed, memory] = await Promise.all([
    currentLoad().catch(() => ({ currentLoad: 0 })),
    cpuCurrentSpeed().catch(() => ({ avg: 0 })),
    mem().catch(() => ({ total: 0, available: 0 })),
  ]);
  const memoryTotalBytes = bytes(memory.total);
  // Apple's graphics share the system's memory.
  const gpuTotal = platform === 'darwin' && gpu.used !== null ? memoryTotalBytes : gpu.total;
  // Both graphics fields are numbers or both are null. On macOS a failed memory reading makes the
  // total 0, which counts as not measured.
  const isMeasured = gpu.used !== null && gpuTotal !== null && gpuTotal > 0;
  // Used memory is the total less what is available, so 16 GiB with 10 available gives 6. Holding
  // the available part to the total keeps the result from going below zero.
  return {
    system: {
      cpuPercent: clamp(load.currentLoad, 100),
      cpuSpeedGHz: speed.avg > 0 && Number.isFinite(speed.avg) ? speed.avg : null,
      gpuMemoryUsedBytes: isMeasured ? Math.min(bytes(gpu.used ?? 0), bytes(gpuTotal)) : null,
      gpuMemoryTotalBytes: isMeasured ? bytes(gpuTotal) : null,
      memoryUsedBytes: memoryTotalBytes - clamp(bytes(memory.available), memoryTotalBytes),
      memoryTotalBytes,
    },
  };
}

interface UsageOptions {
  platform?: NodeJS.Platform;
  now?: () => number;
  readGpu?: (platform: NodeJS.Platform) => Promise<GpuSample>;
}

/** How busy the computer is. Whoever asks while it is measured gets the same answer. */
export function createResourceUsageReader({
  platform = process.platform,
  now = Date.now,
  readGpu: sampleGpu = readGpu,
}: UsageOptions = {}) {
  let reading: Promise<ResourceUsage> | undefined;
  /** Asking the graphics takes longest, so that is done less often. */
  let gpu: { sample: GpuSample; until: number } | undefined;
  let hasShell = false;

  async function currentGpu(): Promise<GpuSample> {
    if (gpu && now() < gpu.until) return gpu.sample;
    try {
      const sample = await sampleGpu(platform);
      // The time is taken after the sample arrives, so a slow reading does not use up its own 5
      // seconds. A failure is not stored, and the next measurement asks again.
      gpu = { sample, until: now() + GPU_INTERVAL_MS };
      return sample;
    } catch {
      return NOT_MEASURED;
    }
  }

  async function readFresh(): Promise<ResourceUsage> {
    // On Windows one shell for all questions saves starting one for each.
    if (platform === 'win32' && !hasShell) {
      hasShell = true;
      void (await import('systeminformation')).powerShellStart();
    }
    return readUsage(await currentGpu(), platform);
  }

  return {
    read(): Promise<ResourceUsage> {
      // Cleared on success and on failure, so only overlapping calls share a result and a later
      // one measures anew.
      reading ??= readFresh().finally(() => (reading = undefined));
      return reading;
    },
    async dispose(): Promise<void> {
      if (!hasShell) return;
      // Reset so that a second dispose does nothing, while a later read on Windows starts a shell
      // again.
      hasShell = false;
      await (await import('systeminformation')).powerShellRelease();
    },
  };
}
