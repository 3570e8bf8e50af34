import type { CommandMetadata } from '../builtin/commands';
import { formatChord, parseCanonicalChord, parseChord, type KeybindingSpec } from './chords';
import type { Platform } from './platform';

type BindingMetadata = Pick<
  CommandMetadata,
  'title' | 'category' | 'keybinding' | 'handledLocally' | 'keybindingChoices' | 'keybindingFollows'
>;

export interface BindableCommand {
  key: string;
  /** Applies only while its `when` holds. */
  scoped: boolean;
  metadata: BindingMetadata;
}

/** The user's chords by command key; null leaves a command without any. */
export type KeybindingOverrides = Readonly<Record<string, string | null>>;

export interface KeybindingConflict {
  chord: string;
  /** The winner first. */
  commands: string[];
}

/** Chords are canonical texts throughout. */
export interface KeybindingResolution {
  byCommand: Record<string, string[]>;
  /** The global winner of a chord first, then the scoped commands bound to it. */
  bindings: Record<string, string[]>;
  conflicts: KeybindingConflict[];
}

function chordOf(spec: KeybindingSpec, platform: Platform): string | undefined {
  const chord = parseChord(spec, platform);
  return chord && formatChord(chord);
}

/** The chords that a command has by itself. */
export function commandChords({ metadata }: Pick<BindableCommand, 'metadata'>, platform: Platform): string[] {
  const { keybinding = [] } = metadata;
  const specs = Array.isArray(keybinding) ? keybinding : [keybinding];
  const chords = specs.map((spec) => chordOf(spec, platform)).filter((chord) => chord !== undefined);
  return Array.from(new Set(chords));
}

/** Several commands may do the same in different places. For people they are one, with the same keys. */
export const deedOf = ({
  metadata: { title, category, keybinding },
}: {
  metadata: Pick<BindingMetadata, 'title' | 'category' | 'keybinding'>;
}): string => JSON.stringify([title, category, keybinding]);

interface BoundCommand extends BindableCommand {
  chords: string[];
  isOverridden: boolean;
}

/** Decides which chords run which commands, whatever applies at the moment. */
export function resolveKeybindings(
  commands: readonly BindableCommand[],
  overrides: KeybindingOverrides,
  platform: Platform,
): KeybindingResolution {
  const bound = commands.map((command) => bindCommand(command, overrides, platform));
  followChoices(bound, platform);
  const recorded = giveRecordedChords(bound, overrides);
  const claims = claimGlobalChords(bound);

  const bindings = new Map(Array.from(claims, ([chord, claimants]) => [chord, claimants.slice(0, 1)]));
  const byCommand = bound.map(({ key, scoped, metadata, chords }) => {
    if (metadata.handledLocally) return [key, chords] as const;
    if (!scoped) return [key, chords.filter((chord) => claims.get(chord)?.[0] === key)] as const;
    for (const chord of chords) bindings.set(chord, [...(bindings.get(chord) ?? []), key]);
    return [key, chords] as const;
  });

  return {
    byCommand: Object.fromEntries(byCommand),
    bindings: Object.fromEntries(bindings),
    conflicts: [...recorded, ...Array.from(claims, ([chord, claimants]) => ({ chord, commands: claimants }))].filter(
      (conflict) => conflict.commands.length > 1,
    ),
  };
}

function bindCommand(command: BindableCommand, overrides: KeybindingOverrides, platform: Platform): BoundCommand {
  if (!Object.hasOwn(overrides, command.key)) {
    return { ...command, chords: commandChords(command, platform), isOverridden: false };
  }
  // Written anew, because chords are compared as texts and a file may name the modifiers in any order.
  const chord = parseCanonicalChord(overrides[command.key] ?? '');
  return { ...command, chords: chord ? [formatChord(chord)] : [], isOverridden: true };
}

/** Gives each command that follows another one the choice at the place of the other's chord. */
function followChoices(commands: BoundCommand[], platform: Platform): void {
  const choicesOf = ({ metadata }: BoundCommand) =>
    (metadata.keybindingChoices ?? []).map((choice) => chordOf(choice, platform));
  for (const follower of commands) {
    const { keybindingFollows } = follower.metadata;
    if (keybindingFollows === undefined || follower.isOverridden) continue;
    const followed = commands.find(({ key }) => key === keybindingFollows);
    const current = followed?.chords[0];
    if (!followed || current === undefined) continue;
    const chord = choicesOf(follower)[choicesOf(followed).indexOf(current)];
    if (chord !== undefined) follower.chords = [chord];
  }
}

/**
 * A chord that the user gave to a command is that command's alone: whoever does something else with it loses it, whenever
 * they apply. Answers who lost a chord to whom.
 */
function giveRecordedChords(commands: BoundCommand[], overrides: KeybindingOverrides): KeybindingConflict[] {
  const given = Object.keys(overrides);
  const holders = new Map(
    commands
      .filter(({ isOverridden, metadata }) => isOverridden && !metadata.handledLocally)
      // The last one who was given a chord keeps it.
      .toSorted((one, other) => given.indexOf(one.key) - given.indexOf(other.key))
      .flatMap((command) => command.chords.map((chord) => [chord, command] as const)),
  );
  const losers = new Map<string, string[]>();
  for (const command of commands) {
    const lost = command.chords.filter((chord) => deedOf(holders.get(chord) ?? command) !== deedOf(command));
    for (const chord of lost) losers.set(chord, [...(losers.get(chord) ?? []), command.key]);
    command.chords = command.chords.filter((chord) => !lost.includes(chord));
  }
  return Array.from(losers, ([chord, keys]) => ({ chord, commands: [holders.get(chord)!.key, ...keys] }));
}

/** Who wants each chord at all times, in the order of the commands. */
function claimGlobalChords(commands: readonly BoundCommand[]): Map<string, string[]> {
  const globals = commands.filter(({ scoped, metadata }) => !scoped && !metadata.handledLocally);
  const claims = new Map<string, string[]>();
  for (const { key, chords } of globals) {
    for (const chord of chords) claims.set(chord, [...(claims.get(chord) ?? []), key]);
  }
  return claims;
}
