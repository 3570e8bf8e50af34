import { kernelCommandPoint } from '@vorn/kernel';
import {
  type Chord,
  commandChords,
  formatChord,
  formatChordForDisplay,
  type KeybindingOverrides,
  parseCanonicalChord,
  type Platform,
} from '@vorn/kernel/keys';
import { workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { numberedPlaces } from './steps';

export type SeriesModifier = 'meta' | 'ctrl' | 'alt';

const DEFINITIONS = [
  { id: 'tabs', title: 'Tabs', listTitle: 'Go to tab 1–9', command: 'pane' },
  { id: 'sessions', title: 'Sessions', listTitle: 'Go to session 1–9', command: 'work-session' },
] as const;

type SeriesDefinition = (typeof DEFINITIONS)[number];

/** Nine commands with the keys 1 to 9, which have one modifier in common. */
export interface NumberKeySeries extends Omit<SeriesDefinition, 'command'> {
  /** By rising digit. */
  commands: readonly { key: string; title: string }[];
  defaultModifier: SeriesModifier;
  /** `custom` when the nine differ or have other keys. */
  current: SeriesModifier | 'none' | 'custom';
  /** What at least one of the nine uses. */
  held: ReadonlySet<SeriesModifier>;
}

/** What becomes of the person's own keys: a chord, null for none at all, or undefined for the command's own again. */
export type OverrideChanges = Readonly<Record<string, string | null | undefined>>;

export const PLATFORM_MODIFIERS: Readonly<
  Record<Platform, readonly { modifier: SeriesModifier; label: string; symbol?: string }[]>
> = {
  mac: [
    { modifier: 'meta', label: 'Command', symbol: '⌘' },
    { modifier: 'ctrl', label: 'Control', symbol: '⌃' },
    { modifier: 'alt', label: 'Option', symbol: '⌥' },
  ],
  windows: [
    { modifier: 'ctrl', label: 'Ctrl' },
    { modifier: 'alt', label: 'Alt' },
  ],
  linux: [
    { modifier: 'ctrl', label: 'Ctrl' },
    { modifier: 'alt', label: 'Alt' },
  ],
};

const chordWith = (modifier: SeriesModifier, digit: number): Chord => ({
  code: `Digit${digit}`,
  ctrl: false,
  alt: false,
  shift: false,
  meta: false,
  [modifier]: true,
});

/** The one modifier that a chord adds to a digit. */
function digitChordModifier(chord: string | undefined, digit: number): SeriesModifier | undefined {
  const parsed = chord === undefined ? undefined : parseCanonicalChord(chord);
  if (!parsed) return undefined;
  return (['meta', 'ctrl', 'alt'] as const).find(
    (modifier) => formatChord(parsed) === formatChord(chordWith(modifier, digit)),
  );
}

const declaredCommands = new Map(
  (workSessionsPlugin.manifest.contributes?.extensions?.['kernel/command'] ?? []).map((command) => [
    `${workSessionsPlugin.manifest.id}/${String(command.id)}`,
    command,
  ]),
);

/** What the person's own keys have made of the modifier. */
function seriesModifierState(
  commands: NumberKeySeries['commands'],
  defaultModifier: SeriesModifier,
  overrides: KeybindingOverrides,
): Pick<NumberKeySeries, 'current' | 'held'> {
  const used = commands.map(({ key }, index) => {
    const override = overrides[key];
    if (override === undefined) return defaultModifier;
    return override === null ? 'none' : (digitChordModifier(override, index + 1) ?? 'custom');
  });
  const [first = 'none'] = used;
  return {
    current: used.every((modifier) => modifier === first) ? first : 'custom',
    held: new Set(used.flatMap((modifier) => (modifier === 'none' || modifier === 'custom' ? [] : [modifier]))),
  };
}

/** The series as the commands declare them, with what the person made of them. */
export function buildNumberKeySeries(overrides: KeybindingOverrides, platform: Platform): NumberKeySeries[] {
  return DEFINITIONS.flatMap(({ command, ...definition }) => {
    const declared = numberedPlaces.flatMap((place, index) => {
      const key = `${workSessionsPlugin.manifest.id}/${command}-${place}`;
      const contribution = declaredCommands.get(key);
      if (!contribution) return [];
      const metadata = kernelCommandPoint.metadata.parse(contribution);
      const [chord, ...others] = commandChords({ metadata }, platform);
      const modifier = others.length === 0 ? digitChordModifier(chord, index + 1) : undefined;
      return [{ key, title: metadata.title, modifier }];
    });
    const modifiers = declared.flatMap(({ modifier }) => modifier ?? []);
    const [defaultModifier] = modifiers;
    if (!defaultModifier || modifiers.length < 2 || modifiers.some((modifier) => modifier !== defaultModifier))
      return [];

    const commands = declared.map(({ key, title }) => ({ key, title }));
    return [{ ...definition, commands, defaultModifier, ...seriesModifierState(commands, defaultModifier, overrides) }];
  });
}

const seriesOverrides = ({ commands, defaultModifier }: NumberKeySeries, modifier: SeriesModifier | 'none') =>
  Object.fromEntries(
    commands.map(({ key }, index) => {
      if (modifier === 'none') return [key, null];
      return [key, modifier === defaultModifier ? undefined : formatChord(chordWith(modifier, index + 1))];
    }),
  );

/** Gives a series another modifier, or none. A series that had that one takes over the other's, if it can. */
export function chooseSeriesModifier(
  all: readonly NumberKeySeries[],
  id: string,
  modifier: SeriesModifier | 'none',
  platform: Platform,
): OverrideChanges {
  const series = all.find((one) => one.id === id);
  if (!series) return {};
  const own = seriesOverrides(series, modifier);
  if (modifier === 'none') return own;
  const choices = PLATFORM_MODIFIERS[platform].map((choice) => choice.modifier);
  const moved = all
    .filter((other) => other !== series && other.held.has(modifier))
    .map((other) => {
      const taken = new Set([
        modifier,
        ...all.flatMap((one) => (one === series || one === other ? [] : [...one.held])),
      ]);
      const wished = [series.current, ...choices].find(
        (choice): choice is SeriesModifier => choice !== 'none' && choice !== 'custom' && !taken.has(choice),
      );
      return seriesOverrides(other, wished ?? 'none');
    });
  return Object.assign({}, own, ...moved) as OverrideChanges;
}

/** Gives a series that was off its own modifier again, or else one that is free. */
export function enableSeries(all: readonly NumberKeySeries[], id: string, platform: Platform): OverrideChanges {
  const series = all.find((one) => one.id === id);
  if (!series) return {};
  const taken = new Set(all.flatMap((one) => (one === series ? [] : [...one.held])));
  const choices = [series.defaultModifier, ...PLATFORM_MODIFIERS[platform].map(({ modifier }) => modifier)];
  const free = choices.find((modifier) => !taken.has(modifier));
  return chooseSeriesModifier(all, id, free ?? series.defaultModifier, platform);
}

/** How the modifier is written before a digit, such as `⌘` or `Alt+`. */
export function modifierPrefix(modifier: SeriesModifier, platform: Platform): string {
  const [label = ''] = formatChordForDisplay(chordWith(modifier, 1), platform);
  return platform === 'mac' ? label : `${label}+`;
}

/** Such as `Alt+1–9`; undefined for a series that is off or has keys of its own. */
export function seriesKeyLabel({ current }: NumberKeySeries, platform: Platform): string | undefined {
  return current === 'none' || current === 'custom' ? undefined : `${modifierPrefix(current, platform)}1–9`;
}
