/*
 * Looks for the bridge in one folder and answers with the command that starts it, or with the
 * folder that was searched. A folder counts only when its `manifest.json` has the expected shape
 * and the program it names can be executed. Any failure on the way there reads as not found.
 */
import { accessSync, constants, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { z } from 'zod';

const Manifest = z.object({ launch: z.array(z.string()).min(1), bridge_version: z.string() });

/** The bridge as it lies on the disk. */
export interface BridgePayload {
  command: readonly string[];
  payloadRoot: string;
  version: string;
}

export type BridgeResolution =
  | { status: 'found'; payload: BridgePayload }
  | { status: 'not-found'; searchedPaths: readonly string[] };

/** Finds the bridge in the folder that `BRIDGE_PAYLOAD` names, else in the packaged one. */
export function resolveBridgePath({
  env = process.env,
  bridgeDir,
}: { env?: NodeJS.ProcessEnv; bridgeDir?: string | undefined } = {}): BridgeResolution {
  // A variable that is unset or blank falls through to `bridgeDir`.
  const folder = env.BRIDGE_PAYLOAD?.trim() || bridgeDir;
  const payload = folder && readPayload(folder);
  return payload ? { status: 'found', payload } : { status: 'not-found', searchedPaths: folder ? [folder] : [] };
}

function readPayload(payloadRoot: string): BridgePayload | undefined {
  try {
    const manifest = Manifest.parse(JSON.parse(readFileSync(join(payloadRoot, 'manifest.json'), 'utf8')));
    // Only the first entry is a path within the folder: in `/opt/bridge`, `["run", "-v"]` becomes
    // `["/opt/bridge/run", "-v"]`.
    const [program = '', ...programArguments] = manifest.launch;
    const executable = join(payloadRoot, program);
    accessSync(executable, constants.X_OK);
    return { command: [executable, ...programArguments], payloadRoot, version: manifest.bridge_version };
  } catch {
    return undefined;
  }
}
