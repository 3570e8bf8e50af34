/*
 * Puts the sections on one page under a header that sets theme, mode and text size. The header
 * writes to state, and an effect hands that state to the theme code after rendering, so most
 * sections need no props. The mode also goes down as a prop to the messages, the diffs and the
 * toaster.
 */
import { useEffect, useState } from 'react';
import type { ReactNode } from 'react';
import { applyTheme } from '../appearance/applyTheme';
import { Toaster } from '../display/Toaster';
import { Slider } from '../forms/Slider';
import { Switch } from '../forms/Switch';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../popups/Select';
import { TooltipProvider } from '../popups/Tooltip';
import { appThemes, defaultAppearance, textSizeRange } from '../themes';
import { addForcedStates } from './forcedStates';
import { Buttons } from './sections/Buttons';
import { Choices } from './sections/Choices';
import { Dialogs } from './sections/Dialogs';
import { Diffs } from './sections/Diffs';
import { Display } from './sections/Display';
import { Documents } from './sections/Documents';
import { EmptyStates } from './sections/EmptyStates';
import { Fields, InputGroups } from './sections/Fields';
import { Inputs } from './sections/Inputs';
import { Find, Folding, LongList, LongTable } from './sections/Layout';
import { Menus } from './sections/Menus';
import { Messages } from './sections/Messages';
import { Pickers } from './sections/Pickers';
import { Questions } from './sections/Questions';
import { Reading } from './sections/Reading';
import { Rows } from './sections/Rows';
import { Sidebars } from './sections/Sidebars';
import { TabsAndBadges } from './sections/TabsAndBadges';
import { Trees } from './sections/Trees';

/**
 * Lets the select show the name of a theme while its value is the id.
 */
const themeNames = Object.fromEntries(appThemes.map(({ id, name }) => [id, name]));

/**
 * Stacks several sections in one cell of the page grid, so that short ones do not each leave a gap
 * beside a tall neighbour. The zero minimum width lets the cell become narrower than its content,
 * which a wide table or code line would otherwise prevent.
 */
const Column = ({ children }: { children: ReactNode }) => <div className="grid min-w-0 gap-10">{children}</div>;

/** Every component in its states, in any theme. */
export function Gallery() {
  // The select may report that nothing is chosen. The handler ignores that, so there is always a
  // theme to apply.
  const [themeId, setThemeId] = useState(defaultAppearance.themeId);
  // Starts light, whatever the system prefers.
  const [isDark, setDark] = useState(false);
  // One number for both interface and chat text. It starts from the default for the interface, and
  // the default for chat is not used here.
  const [size, setSize] = useState(defaultAppearance.textSizes.ui);
  useEffect(() => {
    // The defaults are spread first so that the values chosen here win. The text sizes are
    // replaced as a whole and not merged, so both have to be named.
    applyTheme({ ...defaultAppearance, themeId, textSizes: { ui: size, chat: size } }, isDark ? 'dark' : 'light');
  }, [themeId, isDark, size]);
  // Runs on mounting and not again when the theme changes. Whatever the function returns is taken
  // by React as the cleanup, so it may return a function or nothing.
  useEffect(addForcedStates, []);

  // The page scrolls inside its own box, which is what the header sticks to. The column minimum is
  // the smaller of 30rem and the full width, so a narrow window gets one column that fits and no
  // sideways scrolling. The toaster stands outside that box and does not scroll with it.
  return (
    <TooltipProvider>
      <div className="relative h-dvh overflow-y-auto bg-background text-sm text-foreground">
        <header className="sticky top-0 z-20 flex flex-wrap items-center gap-4 border-b bg-background px-6 py-2">
          <h1 className="mr-auto font-semibold">Components</h1>
          <Select items={themeNames} value={themeId} onValueChange={(id) => id && setThemeId(id)}>
            <SelectTrigger aria-label="Theme">
              <SelectValue />
            </SelectTrigger>
            <SelectContent>
              {appThemes.map(({ id, name }) => (
                <SelectItem key={id} value={id}>
                  {name}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
          <label className="flex items-center gap-2">
            Dark <Switch checked={isDark} onCheckedChange={setDark} />
          </label>
          <Slider aria-label="Text size" {...textSizeRange} value={size} onValueChange={setSize} className="w-24" />
        </header>
        <main className="grid grid-cols-[repeat(auto-fit,minmax(min(100%,30rem),1fr))] items-start gap-x-14 gap-y-10 px-6 pt-10 pb-14 sm:px-12">
          <Buttons />
          <Inputs />
          <Choices />
          <TabsAndBadges />
          <Dialogs />
          <Menus />
          <Messages theme={isDark ? 'dark' : 'light'} />
          <EmptyStates />
          <Fields />
          <Column>
            <InputGroups />
            <Pickers />
          </Column>
          <Rows />
          <Column>
            <Questions />
            <Display />
          </Column>
          <Column>
            <Documents />
            <Reading />
            <Diffs mode={isDark ? 'dark' : 'light'} />
          </Column>
          <Folding />
          <Sidebars />
          <Column>
            <Find />
            <LongList />
            <LongTable />
          </Column>
          <Trees />
        </main>
      </div>
      <Toaster theme={isDark ? 'dark' : 'light'} />
    </TooltipProvider>
  );
}
