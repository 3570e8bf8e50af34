import { hasGraphicsCard } from '@vorn/ui/graphics-card';
import type { Terminal } from '@xterm/xterm';

/** Where the processor draws, the emulator's own renderer is fifty times as fast. */
export async function drawWithGraphicsCard(terminal: Terminal): Promise<void> {
  if (!hasGraphicsCard()) return;
  const { WebglAddon } = await import('@xterm/addon-webgl');
  const addon = new WebglAddon();
  addon.onContextLoss(() => addon.dispose());
  terminal.loadAddon(addon);
}
