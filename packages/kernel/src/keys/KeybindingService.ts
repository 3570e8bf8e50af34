import type { Command, CommandRegistry } from '../commands/CommandRegistry';
import type { Platform } from './platform';
import { resolveKeybindings, type KeybindingOverrides, type KeybindingResolution } from './resolveKeybindings';
import { isLeftToTexts } from './textChords';

/** A chord that runs a command now. */
export interface SyncedBinding {
  chord: string;
  /** A held key repeats the command. */
  repeatable: boolean;
}

type Commands = Pick<CommandRegistry, 'list' | 'declared' | 'execute'>;

/** Of the commands bound to a chord: the last that is available and scoped, else the first that is available. */
export function pickBoundCommand(
  keys: readonly string[],
  available: ReadonlyMap<string, Pick<Command, 'when'>>,
): string | undefined {
  return keys.findLast((key) => available.get(key)?.when) ?? keys.find((key) => available.has(key));
}

/** Says which command a chord runs at this moment, and runs it. */
export class KeybindingService {
  readonly #commands: Commands;
  readonly #platform: Platform;
  readonly #overrides: () => KeybindingOverrides;
  #resolution: KeybindingResolution | undefined;
  /** An editor, a notebook or a terminal has the keyboard, which keeps some chords for itself. */
  isInText = false;

  constructor(commands: Commands, platform: Platform, overrides: () => KeybindingOverrides) {
    this.#commands = commands;
    this.#platform = platform;
    this.#overrides = overrides;
  }

  /** Covers commands that do not apply now, so that chords do not move with the context. */
  resolution(): KeybindingResolution {
    return (this.#resolution ??= this.#resolve());
  }

  /** To be told when commands, or the person's own chords, have changed. */
  forgetResolution(): void {
    this.#resolution = undefined;
  }

  bindings(): SyncedBinding[] {
    const available = this.#available();
    return Object.entries(this.resolution().bindings).flatMap(([chord, keys]) => {
      const command = available.get(this.#pick(chord, keys, available) ?? '');
      return command ? [{ chord, repeatable: command.metadata.repeatable }] : [];
    });
  }

  /** The command that the chord runs now. */
  commandOf(chord: string): string | undefined {
    const { bindings } = this.resolution();
    const keys = Object.hasOwn(bindings, chord) ? bindings[chord] : undefined;
    return this.#pick(chord, keys ?? [], this.#available());
  }

  /** Settles when the command has finished; false when the chord runs none now. */
  async dispatch(chord: string): Promise<boolean> {
    const key = this.commandOf(chord);
    if (key === undefined) return false;
    await this.#commands.execute(key);
    return true;
  }

  #pick(chord: string, keys: readonly string[], available: ReadonlyMap<string, Command>): string | undefined {
    const key = pickBoundCommand(keys, available);
    if (key === undefined || !this.isInText) return key;
    return isLeftToTexts(chord, key, this.#overrides(), this.#platform) ? undefined : key;
  }

  #resolve(): KeybindingResolution {
    const commands = this.#commands
      .declared()
      .map(({ key, when, metadata }) => ({ key, scoped: when !== undefined, metadata }));
    return resolveKeybindings(commands, this.#overrides(), this.#platform);
  }

  #available(): ReadonlyMap<string, Command> {
    return new Map(this.#commands.list().map((command) => [command.key, command]));
  }
}
