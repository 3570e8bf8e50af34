import type { HardwareProfile } from '@vorn/plugin-local-inference/contracts';

type OperatingSystem = 'windows' | 'linux';

/** The hardware that recipes are chosen for. */
export interface RecipeTarget {
  os: ReadonlySet<string>;
  /** Classes of hardware, the best fitting first. */
  hardware: readonly string[];
  /** In GiB; null where it is unknown. */
  vramGb: number | null;
}

/** Reads `<class>[:<GB>][@<system>]`, such as `geforce-rtx:24@linux`. */
export function parseHardwareOverride(text = ''): RecipeTarget | undefined {
  const [, hardware, memory, os = 'windows'] =
    /^([a-z][a-z\d-]*)(?::(\d+(?:\.\d+)?))?(?:@(windows|linux))?$/.exec(text.trim()) ?? [];
  if (hardware === undefined) return undefined;
  return { os: new Set([os]), hardware: [hardware], vramGb: memory === undefined ? null : Number(memory) };
}

const SYSTEMS: Partial<Record<NodeJS.Platform, OperatingSystem>> = { win32: 'windows', linux: 'linux' };

/** By the name of the hardware; the first that fits counts. */
const CLASSES: readonly [RegExp, string[]][] = [
  [/\bGB10\b|RTX\s*Spark|DGX\s*Spark/i, ['rtx-spark', 'dgx-spark']],
  [/DGX\s*Station|GB300/i, ['dgx-station']],
  [/RTX\s*PRO|RTX\s*A\d{3,4}|Quadro|RTX\s*\d{4}\s*Ada/i, ['rtx-pro']],
  [/GeForce|RTX/i, ['geforce-rtx']],
];

export function recipeTargetFromProfile(
  profile: HardwareProfile | undefined,
  platform: NodeJS.Platform,
): RecipeTarget | undefined {
  const os = SYSTEMS[platform];
  const hardware = CLASSES.find(([pattern]) => pattern.test(profile?.name ?? ''))?.[1];
  if (!os || profile?.accelerator !== 'cuda' || !hardware) return undefined;
  const { memoryTotalBytes } = profile;
  return { os: new Set([os]), hardware, vramGb: memoryTotalBytes > 0 ? memoryTotalBytes / 2 ** 30 : null };
}
