/*
 * Connects React to the kernel's commands and key bindings. Two hooks subscribe to kernel sources
 * and render again when these change, and a third works out which panel row stands for which
 * command. The overrides that `useKeybindingResolution` returns have the form that
 * `useShortcutPanelRows` takes.
 */
import { type Contribution, kernelCommandPoint, kernelKeybindingsObject } from '@vorn/kernel';
import { chordLabel, type Platform } from '@vorn/kernel/keys';
import { useContributions, useDomainObject, useDomainState, useKernel, useSyncedValue } from '@vorn/kernel/react';
import { type ShortcutsPanelRow, shortcutsPanelPoint } from '@vorn/plugin-shell/contracts';
import { useCallback, useMemo } from 'react';

/**
 * By command key: a string is a chosen chord, null means turned off, and a missing key means
 * nothing was changed.
 */
type Overrides = Readonly<Record<string, string | null>>;

/**
 * One shared object, so that the value stays identical between renders while there is no state,
 * and memos that depend on it are not worked out again.
 */
const NO_OVERRIDES: Overrides = {};

/**
 * Order counts, and metadata is compared by identity, so a command registered again with a new
 * metadata object is a change.
 */
const areSameCommands = (one: readonly Contribution[], other: readonly Contribution[]) =>
  one.length === other.length &&
  one.every(({ key, metadata }, index) => key === other[index]?.key && metadata === other[index]?.metadata);

/** Every command that something implements, also while it does not apply. */
export function useDeclaredCommands() {
  const { commands, extensions } = useKernel();
  // Passes on only changes of the command point. The stable callback avoids a new subscription on
  // each render.
  const subscribe = useCallback(
    (listener: () => void) => extensions.subscribe((pointId) => pointId === kernelCommandPoint.id && listener()),
    [extensions],
  );
  return useSyncedValue(subscribe, () => commands.declared(), areSameCommands);
}

/** Which keys hold, who lost some, and the way to change them. */
export function useKeybindingResolution() {
  const { keyboard } = useKernel();
  const subscribe = useCallback((listener: () => void) => keyboard.subscribe(listener), [keyboard]);
  return {
    commands: useDeclaredCommands(),
    overrides: useDomainState(kernelKeybindingsObject, (state) => state.overrides) ?? NO_OVERRIDES,
    resolution: useSyncedValue(subscribe, () => keyboard.resolution()),
    keybindings: useDomainObject(kernelKeybindingsObject),
    platform: keyboard.platform,
  };
}

/**
 * A chord without a label becomes an empty string, so labels and chords keep the same positions.
 */
export const formatChordLabels = (chords: readonly string[], platform: Platform): string[] =>
  chords.map((chord) => chordLabel(chord, platform) ?? '');

/** The row that stands for a command, where a plugin draws several together. A panel that fails has no rows. */
export function useShortcutPanelRows(overrides: Overrides): ReadonlyMap<string, ShortcutsPanelRow> {
  const { keyboard, kernelSdk } = useKernel();
  const panels = useContributions(shortcutsPanelPoint);
  return useMemo(() => {
    const rowByCommand = new Map<string, ShortcutsPanelRow>();
    for (const { key, metadata, implementation } of panels) {
      // Each panel has its own `try`, so an error in one leaves the rows of the others in the map.
      try {
        const rows = implementation?.listRows?.({ platform: keyboard.platform, overrides }) ?? [];
        for (const row of rows) {
          // A row that names even one command its panel did not declare is dropped whole, so a
          // panel cannot stand for commands of others.
          if (!row.commands.every((command) => metadata.commands.includes(command))) continue;
          // When two rows name the same command, the later one wins.
          for (const command of row.commands) rowByCommand.set(command, row);
        }
      } catch (error) {
        kernelSdk.logger.error(`Shortcuts panel "${key}" could not list its rows`, error);
      }
    }
    return rowByCommand;
  }, [keyboard, kernelSdk, panels, overrides]);
}
