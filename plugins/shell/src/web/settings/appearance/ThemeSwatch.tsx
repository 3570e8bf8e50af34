import { type ThemeMode, themeVariant } from '@vorn/ui/themes';

interface SwatchColors {
  fill: string | undefined;
  letters: string | undefined;
  border: string | undefined;
  bar?: string | undefined;
}

/** What a theme's tile shows of it. The yellow of the default theme is no colour for words on white. */
function swatchColors(themeId: string, mode: ThemeMode): SwatchColors {
  const { tokens } = themeVariant(themeId, mode);
  const isDefault = themeId === 'vorn';
  const hasYellowBar = isDefault && mode === 'light';
  return {
    fill: tokens.background,
    letters: hasYellowBar ? tokens.foreground : tokens[isDefault ? 'primary-brand' : 'primary'],
    border:
      isDefault || themeId === 'fernhold'
        ? `color-mix(in oklab, ${tokens.foreground} 35%, ${tokens.background})`
        : tokens.border,
    ...(hasYellowBar && { bar: tokens['primary-brand'] }),
  };
}

/** A theme at a glance. */
export function ThemeSwatch({ themeId, mode }: { themeId: string; mode: ThemeMode }) {
  const { fill, letters, border, bar } = swatchColors(themeId, mode);
  return (
    <span
      aria-hidden
      // Not as text: whoever types the name of a theme in the list would look for one that begins with it.
      className="relative grid size-5 flex-none place-items-center overflow-hidden rounded-[5px] text-[10px] leading-none font-semibold before:content-['Aa']"
      style={{ background: fill, color: letters, boxShadow: `inset 0 0 0 1px ${border}` }}
    >
      {bar && <span className="absolute inset-x-0 bottom-0 h-0.75" style={{ background: bar }} />}
    </span>
  );
}
