/*
 * Reduces the raw facts about a computer to the one profile that models are matched against. An
 * M-series name on macOS settles it at once. Otherwise each reported controller is classified,
 * graphics implied by the computer's own name are added, and the entry with the most memory wins.
 * If there is none, the processor is the answer, with the bandwidth of a known board or a default.
 * Nothing is measured here: the result follows from the facts and the lookups.
 */
import type { HardwareProfile } from '../../contracts';
import { lookupAppleChip, lookupGpuSpec, lookupMobileGpu, matchRaspberryPiBoard } from './lookupDevice';

const GIB = 2 ** 30;
const MIB = 2 ** 20;

/** What is assumed of a computer of which nothing is known. */
const DEFAULT_BANDWIDTH = 50;

/** Their graphics share the system's memory, and are fast all the same. */
const UNIFIED = ['DGX Spark', 'RTX Spark N1X', 'Ryzen AI MAX+ 395'];
/** Computers whose own name tells of their graphics. Names of processors would lead to cards that are not there. */
const NAMED_BY_SYSTEM = [...UNIFIED, 'GB300', 'GB300-WS', 'GH200'];
const NVIDIA_NAME =
  /nvidia|^(RTX|GTX|Quadro|T\d{3,4}|B200|H200|A100|H100|GB300|GH200|DGX Spark|L40S|L20|L4|A10G?|T4|Tesla)/i;

export interface GraphicsController {
  model?: string | undefined;
  name?: string | undefined;
  vendor?: string | undefined;
  /** In MiB. */
  vram?: number | null | undefined;
  /**
   * When true, the reported sizes are ignored and count as 0 bytes.
   */
  vramDynamic?: boolean | undefined;
  /**
   * In MiB too, and preferred to vram when it is above zero.
   */
  memoryTotal?: number | undefined;
}

export interface HardwareFacts {
  system: { manufacturer: string; model: string };
  cpu: { brand: string; manufacturer: string };
  memoryBytes: number;
  controllers: readonly GraphicsController[];
  platform: NodeJS.Platform;
}

/** A graphics processor as a place for models to run; none where nothing is known of it. */
export function classifyGpuController(
  name: string,
  vendor: string,
  reportedBytes: number,
  systemBytes: number,
): HardwareProfile | undefined {
  // Graphics without memory of their own get the system's size as their total.
  const shared = { memoryTotalBytes: systemBytes, systemMemoryTotalBytes: systemBytes };
  const mobile = lookupMobileGpu(name);
  if (mobile) {
    return { name, kind: 'mobile', accelerator: 'vulkan', ...shared, memoryBandwidthGBps: mobile.bandwidthGBps };
  }
  const spec = lookupGpuSpec(name);
  // An unknown name is dropped only if it also reports no memory. With memory it goes on as a
  // dedicated card whose bandwidth is null.
  if (!spec && reportedBytes === 0) return undefined;
  const isUnified = spec !== undefined && UNIFIED.includes(spec.name);
  const isNvidia = NVIDIA_NAME.test(spec?.name ?? name) || /nvidia/i.test(vendor);
  const facts = {
    name: isUnified ? spec.name : name,
    accelerator: isNvidia ? 'cuda' : 'vulkan',
    memoryBandwidthGBps: spec?.bandwidthGBps ?? null,
  } as const;
  if (isUnified) return { ...facts, ...shared, kind: 'unified-memory' };
  if (spec?.memoryGb === 0) return { ...facts, ...shared, kind: 'system-memory' };
  // The size has to come after the spread, or the system's memory would replace it. A reported
  // size wins over the listed one: 0 reported and 24 listed gives 24 × 2^30 = 25,769,803,776
  // bytes.
  return { ...facts, ...shared, kind: 'dedicated-gpu', memoryTotalBytes: reportedBytes || (spec?.memoryGb ?? 0) * GIB };
}

function reportedBytesOf({ memoryTotal, vram, vramDynamic }: GraphicsController): number {
  if (vramDynamic) return 0;
  // A missing or zero total falls back to vram, so a total of 0 with a vram of 8192 gives
  // 8,589,934,592 bytes.
  const mib = memoryTotal && memoryTotal > 0 ? memoryTotal : (vram ?? 0);
  return Number.isFinite(mib) && mib > 0 ? Math.trunc(mib * MIB) : 0;
}

/** The graphics that a computer has by its name, although they are not reported as such. */
function graphicsOfSystem(
  { system, cpu, memoryBytes }: HardwareFacts,
  found: readonly HardwareProfile[],
): HardwareProfile | undefined {
  const spec = lookupGpuSpec(`${system.manufacturer} ${system.model} ${cpu.brand}`);
  if (!spec || !NAMED_BY_SYSTEM.includes(spec.name)) return undefined;
  // Compares the names that the lookup returns, since a controller may spell the same graphics
  // differently. Without this they would be listed twice.
  if (found.some(({ name }) => lookupGpuSpec(name)?.name === spec.name)) return undefined;
  return classifyGpuController(spec.name, system.manufacturer, 0, memoryBytes);
}

/** What models have to run on. */
export function buildHardwareProfile(facts: HardwareFacts): HardwareProfile {
  const { system, cpu, memoryBytes, controllers, platform } = facts;
  const shared = { memoryTotalBytes: memoryBytes, systemMemoryTotalBytes: memoryBytes };
  const cpuName = cpu.brand.trim() || cpu.manufacturer.trim() || 'CPU';

  if (platform === 'darwin' && /\bM\d/i.test(cpuName)) {
    const name = /^apple/i.test(cpuName) ? cpuName : `Apple ${cpuName}`;
    const memoryBandwidthGBps = lookupAppleChip(name)?.bandwidthGBps ?? null;
    return { name, kind: 'unified-memory', accelerator: 'metal', ...shared, memoryBandwidthGBps };
  }

  const reported = controllers.flatMap((controller) => {
    const { model, name, vendor = '' } = controller;
    const label = model || name || `${vendor} GPU`;
    return classifyGpuController(label, vendor, reportedBytesOf(controller), memoryBytes) ?? [];
  });
  // The sort is stable, so of two equal sizes the earlier stays first, and a reported controller
  // goes before the graphics taken from the computer's name.
  const [best] = [...reported, graphicsOfSystem(facts, reported) ?? []]
    .flat()
    .toSorted((one, other) => other.memoryTotalBytes - one.memoryTotalBytes);
  if (best) return best;

  const board = matchRaspberryPiBoard(`${system.manufacturer} ${system.model}`, memoryBytes / GIB);
  return {
    name: board?.name ?? cpuName,
    kind: 'system-memory',
    accelerator: 'cpu',
    ...shared,
    memoryBandwidthGBps: board?.bandwidthGBps ?? DEFAULT_BANDWIDTH,
  };
}
