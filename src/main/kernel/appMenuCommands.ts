/*
 * Answers what a menu asks about commands, for one window. The key bindings are resolved once per
 * call, so changed overrides show only in the result of a new call.
 */
import { kernelKeybindingsObject } from '@vorn/kernel';
import { type Platform, resolveKeybindings } from '@vorn/kernel/keys';
import type { MainKernel } from '@vorn/kernel/main';
import type { AppMenuCommands } from './appMenu';

/** The commands as the menu of one window shows and runs them. */
export function appMenuCommands(
  { commands, kernelSdk }: Pick<MainKernel, 'commands' | 'kernelSdk'>,
  windowId: string,
  platform: Platform,
): AppMenuCommands {
  const declared = commands.declared();
  const { byCommand } = resolveKeybindings(
    declared.map(({ key, when, metadata }) => ({ key, scoped: when !== undefined, metadata })),
    kernelSdk.domainObjects.get(kernelKeybindingsObject)?.getState().overrides ?? {},
    platform,
  );
  return {
    title: (key) => declared.find((command) => command.key === key)?.metadata.title,
    // A command can have several chords; the menu has room for the first.
    chord: (key) => byCommand[key]?.[0],
    run: (key) => commands.executeInWindow(windowId, key),
  };
}
