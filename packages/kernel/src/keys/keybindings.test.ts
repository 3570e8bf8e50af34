/*
 * Checks which command a chord ends up running. The first group passes plain command lists and
 * user overrides to `resolveKeybindings` and compares the chords per command, the bindings and the
 * conflicts. The second wraps the same short command descriptions in a `KeybindingService` with a
 * mocked `execute`, and looks at what is bound and run while only some commands apply. Everything
 * runs as Linux, so `Mod` in a declared chord means Ctrl.
 */
import { describe, expect, it, vi } from 'vitest';
import { CommandMetadata } from '../builtin/commands';
import type { Command } from '../commands/CommandRegistry';
import { KeybindingService, type BindableCommand, resolveKeybindings } from './index';

type Given = Partial<CommandMetadata> & { key: string; scoped?: boolean };

/**
 * The key doubles as the title unless a title is given. `deedOf` compares titles, so two commands
 * count as different deeds by default and compete for a recorded chord.
 */
const command = ({ key, scoped = false, ...metadata }: Given): BindableCommand => ({
  key,
  scoped,
  metadata: CommandMetadata.parse({ title: key, ...metadata }),
});

const resolve = (commands: Given[], overrides: Record<string, string | null> = {}) =>
  resolveKeybindings(commands.map(command), overrides, 'linux');

describe('resolving key bindings', () => {
  it('gives a chord that two commands want to the one that the user gave it', () => {
    // Both spellings have to meet as one text: the declared `Ctrl+K` is parsed to `Ctrl+KeyK`,
    // which is what the override already says. The loser keeps no chord but is still named in the
    // conflict, behind the winner.
    const resolution = resolve([{ key: 'a', keybinding: 'Ctrl+K' }, { key: 'b' }], { b: 'Ctrl+KeyK' });
    expect(resolution).toEqual({
      byCommand: { a: [], b: ['Ctrl+KeyK'] },
      bindings: { 'Ctrl+KeyK': ['b'] },
      conflicts: [{ chord: 'Ctrl+KeyK', commands: ['b', 'a'] }],
    });
  });

  it('takes a recorded chord from every other command, also where those apply only at times', () => {
    const keybinding = ['Ctrl+K', 'F2'];
    const commands = [
      { key: 'global', keybinding },
      { key: 'scoped', keybinding, scoped: true },
      { key: 'recorded', scoped: true },
      { key: 'earlier', scoped: true },
    ];
    // The order of the overrides decides between two recorded commands, not the order of the
    // commands. `recorded` is given the chord last here and so keeps it, although `earlier` stands
    // behind it in the list.
    const resolution = resolve(commands, { earlier: 'Ctrl+KeyK', recorded: 'Ctrl+KeyK' });
    // Only the contested chord is taken away; `F2` stays with both commands that declared it.
    expect(resolution.byCommand).toEqual({ global: ['F2'], scoped: ['F2'], recorded: ['Ctrl+KeyK'], earlier: [] });
    expect(resolution.bindings['Ctrl+KeyK']).toEqual(['recorded']);
    expect(resolution.conflicts).toEqual([
      { chord: 'Ctrl+KeyK', commands: ['recorded', 'global', 'scoped', 'earlier'] },
    ]);
  });

  it('leaves a recorded chord to all commands that do the same in different places', () => {
    // The shared title and keybinding make `chat` and `files` one deed, so neither loses the chord
    // to the other, though only `files` is entered as its holder.
    const read = { title: 'Read', keybinding: 'F2', scoped: true };
    const recorded = { chat: 'Ctrl+KeyK', files: 'Ctrl+KeyK' };
    const resolution = resolve([{ key: 'chat', ...read }, { key: 'files', ...read }, { key: 'other' }], recorded);
    expect(resolution.byCommand).toEqual({ chat: ['Ctrl+KeyK'], files: ['Ctrl+KeyK'], other: [] });
    expect(resolution.conflicts).toEqual([]);
  });

  it('lists scoped commands behind the global one without a conflict', () => {
    const keybinding = 'Ctrl+K';
    const resolution = resolve([
      { key: 'scoped', keybinding, scoped: true },
      { key: 'global', keybinding },
    ]);
    // The global claimant is entered before any scoped command is appended, so it comes first even
    // though it was declared second.
    expect(resolution.bindings).toEqual({ 'Ctrl+KeyK': ['global', 'scoped'] });
    expect(resolution.conflicts).toEqual([]);
  });

  // An override replaces the declared chord even when it yields none: with null or `Mod+KeyK` the
  // command ends up with no chord and does not fall back to `F2`.
  it.each([
    ['with its modifiers in another order', 'Shift+Ctrl+KeyK', ['Ctrl+Shift+KeyK']],
    ['that is null', null, []],
    ['that is no canonical chord', 'Mod+KeyK', []],
  ])('an override %s', (_, override, chords) => {
    const resolution = resolve([{ key: 'a', keybinding: 'F2' }], { a: override });
    expect(resolution.byCommand).toEqual({ a: chords });
    expect(Object.keys(resolution.bindings)).toEqual(chords);
  });

  const send = { key: 'send', keybinding: 'Enter', handledLocally: true, keybindingChoices: ['Enter', 'Mod+Enter'] };
  // The choices of the two commands are matched by position: when `send` has its second choice,
  // `line` takes its own second one.
  const newLine = {
    key: 'line',
    keybinding: 'Shift+Enter',
    handledLocally: true,
    keybindingFollows: 'send',
    keybindingChoices: ['Shift+Enter', 'Enter'],
  };
  // In the first case `Ctrl+Enter` is what `Mod+Enter` becomes on Linux, at place 1 of the choices
  // of `send`, and place 1 for `line` is `Enter`. `F2` is found at no place, so `line` keeps
  // `Shift+Enter`.
  it.each([
    ['the choice at the same place', { send: 'Ctrl+Enter' }, 'Enter'],
    ['its own chord when the other is none of the choices', { send: 'F2' }, 'Shift+Enter'],
    ['its own chord when the other has none', { send: null }, 'Shift+Enter'],
    ['what the user gave it', { send: 'Ctrl+Enter', line: 'F3' }, 'F3'],
  ])('a command that follows another one gets %s', (_, overrides, chord) => {
    // The follower is listed first on purpose of the check: following has to work after all
    // commands have their chords, whatever their order. Commands handled locally show their chords
    // but never enter the bindings.
    const { byCommand, bindings } = resolve([newLine, send], overrides);
    expect(byCommand.line).toEqual([chord]);
    expect(bindings).toEqual({});
  });
});

describe('dispatching chords', () => {
  // `scoped` is taken out and turned into a `when`, so here the condition alone tells the service
  // that a command is scoped.
  const listed = ({ scoped, ...given }: Given) =>
    ({ ...command(given), ...(scoped && { when: { all: ['kernel/linux'] } }) }) as unknown as Command;

  // `availableKeys` stands for the commands that apply at the moment: `declared` answers all of
  // them, `list` only these. By default every command applies.
  const serviceWith = (declared: Given[], availableKeys = declared.map(({ key }) => key), overrides = {}) => {
    const execute = vi.fn(async () => {});
    const commands = declared.map(listed);
    const list = () => commands.filter(({ key }) => availableKeys.includes(key));
    const service = new KeybindingService({ declared: () => commands, list, execute }, 'linux', () => overrides);
    return { service, execute };
  };

  const global = { key: 'global', keybinding: 'F2' };
  const first = { key: 'first', keybinding: 'F2', scoped: true };
  const second = { key: 'second', keybinding: 'F2', scoped: true, repeatable: true };
  it.each([
    ['the last scoped command that applies', ['global', 'first', 'second'], 'second'],
    ['the scoped command although a global one wants the chord', ['global', 'first'], 'first'],
    ['the global command while no other applies', ['global'], 'global'],
  ])('runs %s', async (_, available, expected) => {
    const { service, execute } = serviceWith([first, global, second], available);
    // `repeatable` has to come from the command that would run. `second` alone sets it, so the
    // chord repeats only in the case where `second` wins.
    expect(service.bindings()).toEqual([{ chord: 'F2', repeatable: expected === 'second' }]);
    expect(await service.dispatch('F2')).toBe(true);
    expect(execute).toHaveBeenCalledExactlyOnceWith(expected);
  });

  it('leaves the keys that move and comment lines to a text that has the keyboard, but none that the person recorded', async () => {
    const declared = [
      { key: 'next', keybinding: ['Ctrl+Tab', 'Alt+ArrowDown'] },
      { key: 'shortcuts', keybinding: 'Mod+/' },
      { key: 'recorded' },
    ];
    // `Alt+ArrowUp` is one of the chords that texts keep, yet it stays bound inside a text because
    // it was recorded for this command.
    const { service, execute } = serviceWith(declared, undefined, { recorded: 'Alt+ArrowUp' });
    const chords = () => service.bindings().map(({ chord }) => chord);
    service.isInText = true;
    expect(chords()).toEqual(['Ctrl+Tab', 'Alt+ArrowUp']);
    expect(await service.dispatch('Alt+ArrowDown')).toBe(false);
    expect(execute).not.toHaveBeenCalled();
    // The same service answers differently as soon as the flag changes, so the chords kept by
    // texts are left out only for the time being.
    service.isInText = false;
    expect(chords()).toEqual(['Ctrl+Tab', 'Alt+ArrowDown', 'Ctrl+Slash', 'Alt+ArrowUp']);
  });

  it('leaves a chord to the page when none of its commands applies', async () => {
    const { service, execute } = serviceWith([global], []);
    expect(service.bindings()).toEqual([]);
    expect(await service.dispatch('F2')).toBe(false);
    // `constructor` is a name that every plain object inherits, so a careless lookup in the
    // bindings would find something that is no list of commands.
    expect(await service.dispatch('constructor')).toBe(false);
    expect(execute).not.toHaveBeenCalled();
  });
});
