/*
 * Lays out the appearance page of the settings and binds its controls to one shared appearance
 * object. The page calls useAppearance once and hands the result down to the theme cards, the
 * palette select and both text size rows, so they all show the same pending values. A control
 * calls a setter, the hook merges the change over the saved state, and the new values come back
 * down as props. Palette and accent are written as a pair, so each of their two controls sends the
 * other's current value along with its own.
 */
import {
  AccentColorPicker,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
  SettingRow,
  SettingsList,
  SettingsSectionHeading,
  Switch,
} from '@vorn/ui';
import { appAccents, appThemes } from '@vorn/ui/themes';
import { ChatTextPreview } from './ChatTextPreview';
import { TextSizeRow } from './TextSizeRow';
import { ThemeSourceCards } from './ThemeSourceCards';
import { ThemeSwatch } from './ThemeSwatch';
import { type Appearance, useAppearance } from './useAppearance';

function ColorThemeSelect({ themeId, accentId, resolved, setAppTheme }: Appearance) {
  // Serves twice: as the render function of SelectValue in the closed trigger and for the items of
  // the open list, so both look alike. An id that is not in appThemes gets no name, because find
  // yields undefined.
  const themeLabel = (id: string) => (
    <span className="flex items-center gap-2">
      <ThemeSwatch themeId={id} mode={resolved} />
      {appThemes.find((theme) => theme.id === id)?.name}
    </span>
  );
  // An empty choice is ignored instead of being saved as a theme. The current accentId goes along
  // because setAppTheme writes both ids, so picking another palette keeps the accent.
  return (
    <Select value={themeId} onValueChange={(chosen) => chosen && setAppTheme({ themeId: chosen, accentId })}>
      <SelectTrigger aria-label="Color theme" className="min-w-32.5">
        <SelectValue>{themeLabel}</SelectValue>
      </SelectTrigger>
      <SelectContent align="end">
        {appThemes.map(({ id }) => (
          <SelectItem key={id} value={id}>
            {themeLabel(id)}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}

/** How the program looks on this device. Each choice shows at once, in all windows. */
export function AppearanceSettings() {
  // The hook keeps changes that are still on their way in its own state, so a second call in one
  // of the rows would not see a change begun here until it was saved.
  const appearance = useAppearance();
  // `resolved` decides which variant of each accent is drawn below; an accent without an entry for
  // that mode is still listed, but without a colour.
  const { themeId, accentId, resolved, sidebarVibrancy, setAppTheme, setSidebarVibrancy } = appearance;
  return (
    <>
      <SettingsSectionHeading />
      <fieldset className="min-w-0">
        <legend className="font-medium">Theme</legend>
        <p className="mb-3 text-muted-foreground">Light, dark, or match your system.</p>
        <ThemeSourceCards {...appearance} />
      </fieldset>
      <SettingsList>
        <SettingRow
          setting="vorn.shell/color-theme"
          title="Color theme"
          description="One palette for the app, terminal, and code."
        >
          <ColorThemeSelect {...appearance} />
        </SettingRow>
        <SettingRow
          setting="vorn.shell/accent-color"
          title="Accent color"
          description="Use the theme's accent or choose your own."
        >
          <AccentColorPicker
            aria-label="Accent color"
            swatches={appAccents.map((accent) => ({
              value: accent.id,
              label: accent.name,
              color: accent[resolved]?.color,
            }))}
            value={accentId}
            onValueChange={(chosen) => setAppTheme({ themeId, accentId: chosen })}
          />
        </SettingRow>
        <SettingRow
          setting="vorn.shell/sidebar-vibrancy"
          controlId="sidebar-vibrancy"
          title="Sidebar vibrancy"
          description="Show a translucent sidebar background."
        >
          <Switch id="sidebar-vibrancy" checked={sidebarVibrancy} onCheckedChange={setSidebarVibrancy} />
        </SettingRow>
        <TextSizeRow
          appearance={appearance}
          which="ui"
          setting="vorn.shell/interface-text-size"
          title="Interface text size"
          description="Sidebar, menus, and settings."
        />
        <TextSizeRow
          appearance={appearance}
          which="chat"
          setting="vorn.shell/chat-text-size"
          title="Chat text size"
          description="Messages, the composer, and tool output."
          preview={<ChatTextPreview />}
        />
      </SettingsList>
    </>
  );
}
