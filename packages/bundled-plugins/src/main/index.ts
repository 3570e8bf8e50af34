import type { PluginEntry } from '@vorn/kernel';

/** The code that plugins run in the main process, by the plugin's id. */
export const mainPluginEntries: Readonly<Record<string, PluginEntry>> = {};
