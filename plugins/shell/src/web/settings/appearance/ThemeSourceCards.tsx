/*
 * Offers light, dark and system as radio cards, each with a small drawn window in the colours of
 * the current theme. The cards come from SOURCES, and each passes its source to
 * ThemeSourcePreview, which draws MiniWindowPreview once, or twice on top of each other for the
 * system card. Choosing a card calls setSource of the appearance passed in and leaves the palette
 * as it is.
 */
import { mergeClasses, RadioGroup, RadioGroupItem, useSettingTarget } from '@vorn/ui';
import { type AppearanceSource, type ThemeMode, themeVariant } from '@vorn/ui/themes';
import { type LucideIcon, Monitor, Moon, Sun } from 'lucide-react';
import type { Appearance } from './useAppearance';

/**
 * The cards appear in this order. Each source is also the radio value that goes to setSource, so
 * it has to be one that can be saved.
 */
const SOURCES: readonly { source: AppearanceSource; label: string; icon: LucideIcon }[] = [
  { source: 'light', label: 'Light', icon: Sun },
  { source: 'dark', label: 'Dark', icon: Moon },
  { source: 'system', label: 'System', icon: Monitor },
];

/**
 * Each colour is also the React key of its dot, so no two may be equal.
 */
const WINDOW_DOTS = ['#ff5f57', '#febc2e', '#28c840'];
/**
 * Places and sizes as classes, which also serve as React keys and so must differ. The lines start
 * at 38% of the width, clear of the sidebar's 30%, and the widest ends at 38 + 52 = 90%, inside
 * the window.
 */
const LINES = ['top-6.5 h-1.25 w-[46%]', 'top-9.25 h-1.25 w-[34%]', 'top-13 h-6.5 w-[52%] rounded-xs opacity-60'];

/** A window in a few strokes, in the colours of a theme. */
function MiniWindowPreview({ themeId, mode }: { themeId: string; mode: ThemeMode }) {
  // The mode is the one asked for, not the one the program is in, so the dark card looks dark in a
  // light window too.
  const { tokens } = themeVariant(themeId, mode);
  // Translucent black or white shows up on the background of whichever theme is drawn, without a
  // token for it.
  const ink = mode === 'light' ? 'rgb(0 0 0 / 0.12)' : 'rgb(255 255 255 / 0.16)';
  return (
    <span className="absolute inset-0" style={{ background: tokens.background }}>
      <span className="flex h-3.5 items-center gap-0.75 pl-1.5" style={{ background: tokens.card }}>
        {WINDOW_DOTS.map((color) => (
          <span key={color} className="size-1 rounded-full" style={{ background: color }} />
        ))}
      </span>
      <span className="absolute top-3.5 bottom-0 left-0 w-[30%]" style={{ background: tokens.sidebar }} />
      {LINES.map((place) => (
        <span
          key={place}
          className={mergeClasses('absolute left-[38%] rounded-[3px]', place)}
          style={{ background: ink }}
        />
      ))}
    </span>
  );
}

/** For the system's choice, the right half of a light window is dark. */
const ThemeSourcePreview = ({ themeId, source }: { themeId: string; source: AppearanceSource }) => (
  <span aria-hidden className="relative h-23 overflow-hidden rounded-[5px] ring-1 ring-hairline">
    <MiniWindowPreview themeId={themeId} mode={source === 'dark' ? 'dark' : 'light'} />
    {source === 'system' && (
      <span className="absolute inset-0 [clip-path:inset(0_0_0_50%)]">
        <MiniWindowPreview themeId={themeId} mode="dark" />
      </span>
    )}
  </span>
);

/** Light, dark, or what the system says. */
export function ThemeSourceCards({ source, themeId, setSource }: Appearance) {
  // Spread before the group's own props, so that the label, value, handler and classes given below
  // win if the target brings the same ones.
  const target = useSettingTarget('vorn.shell/theme');
  // The real radio lies transparent over the whole card, so a press anywhere on it chooses and the
  // keyboard still works. As the radio itself can't be seen, the label draws the focus ring and
  // the checked state through its `has-` classes.
  return (
    <RadioGroup
      {...target}
      aria-label="Theme"
      value={source}
      onValueChange={setSource}
      className="grid-cols-3 gap-3 max-sm:grid-cols-1"
    >
      {SOURCES.map(({ source: value, label, icon: Icon }) => (
        <label
          key={value}
          className="relative grid gap-2.5 overflow-clip rounded-lg border border-border p-2 pb-2.5 transition-colors hover:bg-state-hover has-focus-visible:ring-3 has-focus-visible:ring-ring/34 has-data-checked:border-primary has-data-checked:bg-state-hover"
        >
          <RadioGroupItem
            value={value}
            aria-label={label}
            className="absolute inset-0 z-10 size-auto rounded-lg opacity-0"
          />
          <ThemeSourcePreview themeId={themeId} source={value} />
          <span className="flex h-[calc(var(--app-ui-text-size)+3px)] items-center gap-2 px-1 font-medium">
            <Icon />
            {label}
          </span>
        </label>
      ))}
    </RadioGroup>
  );
}
