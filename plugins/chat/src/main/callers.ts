import { createCallerGuard } from '@vorn/kernel';
import { chatPlugin } from '../contracts';

/** Refuses other plugins. */
export const chatPluginGuard = (refusal: string) => createCallerGuard([chatPlugin.manifest.id], refusal);
