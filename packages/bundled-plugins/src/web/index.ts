import type { PluginEntry } from '@vorn/kernel';

/** The code that plugins run in each window, by the plugin's id. */
export const windowPluginEntries: Readonly<Record<string, PluginEntry>> = {};
