/*
 * Lists the settings pages under their headings and searches both the pages and the single
 * settings. Typed text lands in `query` at once and in `listedQuery` in a transition; hits and
 * groups come from the latter, so keys that act on the list first bring the two together. Where
 * the focus is decides whether a narrow window shows a rail of icons or the whole sidebar. A click
 * on an entry, or Enter in the field, ends in `choose`, which gives the room back and navigates.
 */
import { useLocation, useNavigate } from '@tanstack/react-router';
import { InputGroup, InputGroupAddon, InputGroupInput, mergeClasses } from '@vorn/ui';
import { Search, Settings2 } from 'lucide-react';
import {
  type FocusEvent,
  type KeyboardEvent,
  memo,
  type ReactNode,
  startTransition,
  useCallback,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { rankSettingMatches } from '../search/settingsQuery';
import { handleSettingsNavKeys } from './handleSettingsNavKeys';
import { type SettingsSection, useSearchableSettings, useSettingsSections, useSidebarGroups } from './settingsSections';

/** Words that only assistive technology finds while a narrow window shows the sidebar as a rail of icons. */
const hiddenInRail = 'max-md:group-data-rail/settings:sr-only';

const ENTRY_CLASS =
  'flex min-h-7.5 items-center gap-1.5 rounded-sm border border-transparent px-2.25 outline-hidden hover:bg-state-hover focus-visible:border-ring focus-visible:ring-3 focus-visible:ring-ring/34 data-active:bg-state-selected data-active:font-medium max-md:group-data-rail/settings:px-1.75';
/** Of hundreds of hits only those in view are laid out. */
const HIT_CLASS = mergeClasses(ENTRY_CLASS, 'min-h-11 [contain-intrinsic-height:44px] [content-visibility:auto]');
const WORDS_CLASS = mergeClasses('grid min-w-0 leading-snug', hiddenInRail);

interface NavEntryProps {
  section: SettingsSection;
  /** The key and the title of a setting on the page, to which the entry leads. */
  setting?: string;
  title: string;
  isActive: boolean;
  /**
   * Has to stay the same function between renders, or the memo on the entry saves nothing while
   * someone types.
   */
  onChoose: (sectionId: string, setting?: string) => void;
}

/** A plain link: a search may find hundreds, and each letter is answered at once. */
const NavEntry = memo(function NavEntry({ section, setting, title, isActive, onChoose }: NavEntryProps) {
  // A section without an implementation, or one without an icon, gets the general settings icon.
  const Icon = section.implementation?.icon ?? Settings2;
  return (
    <a
      href={`#/settings/${section.id}${setting === undefined ? '' : `?setting=${encodeURIComponent(setting)}`}`}
      onClick={(event) => {
        // The router does the navigation, so the browser must not follow the link as well. The key
        // is encoded in the address because it may hold a slash: a/b becomes a%2Fb.
        event.preventDefault();
        onChoose(section.id, setting);
      }}
      data-settings-nav-item
      // In a rail of icons the words are nowhere else.
      title={title}
      data-active={isActive || undefined}
      aria-current={isActive && setting === undefined ? 'page' : undefined}
      className={setting === undefined ? ENTRY_CLASS : HIT_CLASS}
    >
      <span className="grid size-4 flex-none place-items-center text-muted-foreground">
        <Icon />
      </span>
      <span className={WORDS_CLASS}>
        <span className="truncate">{title}</span>
        {setting !== undefined && (
          <span className="truncate text-xs font-normal text-muted-foreground">{section.metadata.title}</span>
        )}
      </span>
    </a>
  );
});

const NavGroup = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className="mb-2 grid gap-px px-2">
    <h2
      className={mergeClasses(
        '-mb-px flex h-7.5 items-center pl-8 text-xs font-medium text-muted-foreground',
        hiddenInRail,
      )}
    >
      {title}
    </h2>
    {children}
  </section>
);

/** Where the keyboard is: a narrow window gives the sidebar all its room while something is searched. */
type FocusPlace = 'search' | 'entries';

/**
 * Keeps the place in state, because the layout depends on it. `leave` clears it while the focus
 * itself may stay on the chosen entry; it is a stable callback, which `choose` relies on to stay
 * stable too.
 */
function useSidebarFocus() {
  const [place, setPlace] = useState<FocusPlace>();
  return {
    place,
    leave: useCallback(() => setPlace(undefined), []),
    handlers: {
      onFocus: ({ target }: FocusEvent) => setPlace(target.hasAttribute('data-settings-search') ? 'search' : 'entries'),
      onBlur({ currentTarget, relatedTarget }: FocusEvent) {
        // A blur bubbles up for moves between the entries as well. Only when the newly focused
        // element lies outside the sidebar, or there is none, is the place cleared.
        if (!currentTarget.contains(relatedTarget)) setPlace(undefined);
      },
    },
  };
}

/** The pages of the settings, and the search over all that can be set. */
export function SettingsSidebar() {
  const [query, setQuery] = useState('');
  // The letter shows first, then the list that it brings.
  const [listedQuery, setListedQuery] = useState('');
  // The address loses its setting once the row is reached, so the chosen hit is remembered here to
  // stay marked.
  const [chosenSetting, setChosenSetting] = useState<string>();
  const focus = useSidebarFocus();
  const navigate = useNavigate();
  const path = useLocation({ select: ({ pathname }) => pathname });
  const sections = useSettingsSections();
  const entries = useSearchableSettings();
  const hits = useMemo(() => rankSettingMatches(listedQuery, entries), [listedQuery, entries]);
  const wanted = listedQuery.trim();
  // Pages match by a part of their title, in any case: "riv" finds "Privacy". With nothing typed
  // the filter lets every page through, and groups left without a page drop out.
  const groups = useSidebarGroups(
    useMemo(
      () => sections.filter(({ metadata }) => metadata.title.toLowerCase().includes(wanted.toLowerCase())),
      [sections, wanted],
    ),
  );
  const { leave } = focus;
  // Chosen from a page entry, `setting` is undefined, which clears the mark on an earlier hit and
  // leaves the search of the address empty.
  const choose = useCallback(
    (sectionId: string, setting?: string) => {
      setChosenSetting(setting);
      leave();
      void navigate({ to: `/settings/${sectionId}`, search: setting === undefined ? {} : { setting } } as never);
    },
    [navigate, leave],
  );
  const list = useRef<HTMLDivElement>(null);
  // Only page entries carry `aria-current`, so a marked hit is never what this scrolls to. It runs
  // when the path changes and not for each letter, which would pull the list away from its first
  // hits.
  useEffect(() => {
    // In a low window the page that is shown may stand outside of what is in view.
    list.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' });
  }, [path]);
  // Focus in the field always opens the sidebar. Focus on an entry keeps it open only while words
  // are searched, so tabbing through the rail without a query leaves it a rail.
  const isExpanded = focus.place === 'search' || (focus.place !== undefined && wanted !== '');
  const search = (next: string) => {
    setQuery(next);
    startTransition(() => setListedQuery(next));
    setChosenSetting(undefined);
  };
  // Sits on the whole sidebar, so it gets the keys of the entries and those that bubble up from
  // the field.
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    // These keys lead into the list, which then has to be that of the words.
    if (/^(Arrow|Home|End|Tab)/.test(event.key)) flushSync(() => setListedQuery(query));
    handleSettingsNavKeys(event);
  };
  // Without the flush, Enter typed quickly would open the first entry of the previous words. The
  // focus comes before the click, since focusing marks the entries as in use and the click's
  // `choose` then clears that; the other way round a narrow window would stay expanded. With no
  // match there is no entry and nothing happens.
  const openFirst = () => {
    flushSync(() => setListedQuery(query));
    const first = list.current?.querySelector<HTMLElement>('[data-settings-nav-item]');
    first?.focus();
    first?.click();
  };
  return (
    <nav
      aria-label="Settings"
      data-rail={!isExpanded || undefined}
      onKeyDown={onKeyDown}
      {...focus.handlers}
      className="group/settings on-tint flex min-h-0 flex-col gap-2 border-r border-border-subtle bg-[color-mix(in_srgb,var(--sidebar)_64%,var(--background))] py-3 dark:bg-background max-md:not-data-rail:absolute max-md:not-data-rail:inset-0 max-md:not-data-rail:z-10"
    >
      {sections.length > 0 && (
        <div className="px-3 max-md:group-data-rail/settings:px-2">
          <InputGroup size="sm" className="bg-background max-md:group-data-rail/settings:bg-transparent">
            <InputGroupAddon className="pl-2">
              <Search />
            </InputGroupAddon>
            <InputGroupInput
              aria-label="Search settings"
              placeholder="Search settings"
              data-settings-search
              value={query}
              onChange={(event) => search(event.currentTarget.value)}
              onKeyDown={(event) => {
                // Enter that only confirms a composed character, as in Japanese input, must not
                // open a hit.
                if (event.key === 'Enter' && query.trim() !== '' && !event.nativeEvent.isComposing) openFirst();
                // In an empty field Escape is passed on; with words in it, it clears them first.
                if (event.key !== 'Escape' || query === '') return;
                // The settings stay open.
                event.stopPropagation();
                search('');
              }}
              className="max-md:group-data-rail/settings:placeholder:text-transparent"
            />
          </InputGroup>
        </div>
      )}
      {hits.length + groups.length > 0 && (
        <div
          ref={list}
          role="region"
          aria-label="Settings sections"
          className="min-h-0 flex-1 overflow-x-clip overflow-y-auto max-md:[scrollbar-width:none]"
        >
          {hits.length > 0 && (
            <NavGroup title="Settings">
              {hits.map(({ setting: { key, metadata }, section }) => (
                <NavEntry
                  key={key}
                  section={section}
                  setting={key}
                  title={metadata.title}
                  isActive={key === chosenSetting && path === `/settings/${section.id}`}
                  onChoose={choose}
                />
              ))}
            </NavGroup>
          )}
          {groups.map(({ key, title, sections: members }) => (
            <NavGroup key={key} title={title}>
              {members.map((section) => (
                <NavEntry
                  key={section.key}
                  section={section}
                  title={section.metadata.title}
                  isActive={path === `/settings/${section.id}`}
                  onChoose={choose}
                />
              ))}
            </NavGroup>
          ))}
        </div>
      )}
      {wanted !== '' && hits.length + groups.length === 0 && (
        <p className={mergeClasses('px-4.5 wrap-anywhere text-muted-foreground', hiddenInRail)}>
          No settings match “{wanted}”.
        </p>
      )}
    </nav>
  );
}
