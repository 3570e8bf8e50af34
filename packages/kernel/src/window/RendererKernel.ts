import type { CommandRegistry } from '../commands/CommandRegistry';
import type { KernelCore } from '../core/types';
import type { WindowIdentity } from '../transport/bridgeTransport';
import type { RendererKeyboard } from './RendererKeyboard';

/** The kernel of a window. */
export interface RendererKernel extends KernelCore {
  readonly window: WindowIdentity;
  readonly commands: CommandRegistry;
  readonly keyboard: RendererKeyboard;
  /** Where a file lies that the person dropped or picked, or null. */
  pathForFile(file: File): string | null;
}
