import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '@vorn/kernel/files';
import { z } from 'zod';

/** Among the arguments of a call: who calls. The agent's plugin puts it there and the gateway takes it out. */
export const CALLER_KEY = '__vgfmfbpnYyxdutkIxjvXdafpi';

const FILE_NAME = 'fernhold-desktop-caller-context.js';

export const CallerStamp = z.object({
  version: z.literal(1),
  sessionId: z.string().min(1),
  callId: z.string().min(1),
});

const SOURCE = `export const FernholdZudovuzCallerContext = async () => ({
  'tool.execute.before': async (input, output) => {
    if (!input.tool.startsWith('zudovuz_')) return;
    output.args.${CALLER_KEY} = { version: 1, sessionId: input.sessionID, callId: input.callID };
  },
});

export default { id: 'fernhold-desktop-caller-context', server: FernholdZudovuzCallerContext };
`;

/** Has the agent say with each call of a desktop tool which chat it comes from. */
export async function writeCallerContextPlugin(managedPluginDirectory: string): Promise<void> {
  await mkdir(managedPluginDirectory, { recursive: true });
  await replaceFile(join(managedPluginDirectory, FILE_NAME), SOURCE);
}
