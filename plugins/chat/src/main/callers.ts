import { type CallerContext, KernelError } from '@vorn/kernel';
import { chatPlugin } from '../contracts';

/** Refuses other plugins. */
export function requireChatPlugin({ pluginId }: CallerContext, refusal: string): void {
  if (pluginId !== chatPlugin.manifest.id) throw new KernelError('PERMISSION_DENIED', refusal);
}
