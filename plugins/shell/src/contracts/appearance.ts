import { defineDomainObject, defineMethod } from '@vorn/kernel';
import { appearanceSources, type AppearancePreferences } from '@vorn/ui/themes';
import { z } from 'zod';

const Preferences = z.object({
  source: z.enum(appearanceSources),
  themeId: z.string(),
  accentId: z.string(),
  sidebarVibrancy: z.boolean(),
  /** In CSS pixels. The provider keeps them within their range. */
  textSizes: z.object({ ui: z.number(), chat: z.number() }),
}) satisfies z.ZodType<AppearancePreferences>;

export const appearanceObject = defineDomainObject({
  id: 'vorn.shell/appearance',
  home: 'main',
  description: 'Saved appearance preferences.',
  state: Preferences,
  methods: {
    /** Lays the given fields over the current ones and answers the whole. */
    update: defineMethod(Preferences.partial(), Preferences),
  },
});

export const EffectiveTheme = z.object({
  mode: z.enum(['light', 'dark']),
  themeId: z.string(),
  accentId: z.string(),
  /** ANSI colour names, background, foreground, cursor and selection colours. */
  terminal: z.record(z.string(), z.string()).nullable(),
  /** The id of the code-highlight theme. */
  codeTheme: z.string(),
});
export type EffectiveTheme = z.infer<typeof EffectiveTheme>;

export const themeObject = defineDomainObject({
  id: 'vorn.shell/theme',
  home: 'renderer',
  description: 'The effective theme in this window.',
  state: EffectiveTheme,
});
