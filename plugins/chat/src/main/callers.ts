import { type CallerContext, KernelError } from '@vorn/kernel';
import { chatManifest } from '../contracts';

/** Refuses other plugins. */
export function requireChatPlugin({ pluginId }: CallerContext, refusal: string): void {
  if (pluginId !== chatManifest.id) throw new KernelError('PERMISSION_DENIED', refusal);
}
