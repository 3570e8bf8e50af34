/*
 * Gathers the facts through systeminformation and keeps the promise of the finished profile, so
 * calls that overlap share one reading.
 */
import type { HardwareProfile } from '../../contracts';
import { buildHardwareProfile, type HardwareFacts } from './buildHardwareProfile';

async function readFacts(): Promise<HardwareFacts> {
  const { system, cpu, mem, graphics } = await import('systeminformation');
  // Only the computer's name and its graphics have a substitute. If the processor or memory cannot
  // be read, the whole reading fails.
  const [computer, processor, memory, { controllers }] = await Promise.all([
    system().catch(() => ({ manufacturer: '', model: '' })),
    cpu(),
    mem(),
    graphics().catch(() => ({ controllers: [] })),
  ]);
  return { system: computer, cpu: processor, memoryBytes: memory.total, controllers, platform: process.platform };
}

/** Reads the computer once, when it is first asked for. */
export function createHardwareProfileReader(read = readFacts): { read(): Promise<HardwareProfile> } {
  let profile: Promise<HardwareProfile> | undefined;
  return {
    read() {
      profile ??= read()
        .then(buildHardwareProfile)
        .catch((error: unknown) => {
          // Forgets the failure, so the next call reads again.
          profile = undefined;
          throw error;
        });
      return profile;
    },
  };
}
