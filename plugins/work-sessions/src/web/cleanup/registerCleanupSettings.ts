/*
 * Registers the cleanup page as a settings section and the list of session rules as a section
 * within it. Both components sit behind dynamic imports, so registering does not load their
 * modules.
 */
import type { PluginSdk } from '@vorn/kernel';
import { workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { lateView } from '@vorn/ui';
import { BrushCleaning } from 'lucide-react';

/** The page on which the person says what goes by itself. */
export function registerCleanupSettings({ extensions }: PluginSdk): void {
  extensions.implement(workSessionsPlugin.settingsSections.cleanup, {
    component: lateView(async () => (await import('./CleanupSettings')).CleanupSettings),
    icon: BrushCleaning,
  });
  extensions.implement(
    workSessionsPlugin.cleanupSections.sessions,
    lateView(async () => (await import('./CleanupRulesList')).CleanupRulesList),
  );
}
