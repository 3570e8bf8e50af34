/*
 * Reads the contributed settings, pages and categories and joins them for the sidebar and the
 * search. Pages are grouped by the category they name, and settings are paired with the page whose
 * key they resolve to. Both results are memoized on the contributed lists, so they are worked out
 * again only when one of those changes.
 */
import type { ContributionOf } from '@vorn/kernel';
import { useContributions } from '@vorn/kernel/react';
import {
  settingPoint,
  settingsCategories,
  settingsCategoryPoint,
  settingsSectionPoint,
} from '@vorn/plugin-shell/contracts';
import { useMemo } from 'react';

export type SettingsSection = ContributionOf<typeof settingsSectionPoint>;
type Setting = ContributionOf<typeof settingPoint>;

interface Category {
  key: string;
  metadata: { title: string };
}

interface SidebarGroup<Section> {
  key: string;
  title: string;
  sections: readonly Section[];
}

/** The pages under the headings of the sidebar. What names no listed category stands under "General". */
export function groupSectionsByCategory<Section extends { metadata: { category: string } }>(
  categories: readonly Category[],
  sections: readonly Section[],
): SidebarGroup<Section>[] {
  const keys = categories.map(({ key }) => key);
  // Without the general category the first listed one takes the strays. Without any category the
  // result is empty, and so is the sidebar.
  const fallback = keys.includes(settingsCategories.general) ? settingsCategories.general : keys[0];
  const categoryOf = ({ metadata: { category } }: Section) => (keys.includes(category) ? category : fallback);
  // The groups keep the order of the categories, and the pages in each keep the order they came
  // in.
  return categories
    .map(({ key, metadata: { title } }) => ({
      key,
      title,
      sections: sections.filter((section) => categoryOf(section) === key),
    }))
    .filter((group) => group.sections.length > 0);
}

/** The pages that there are now, those that no heading lists too. */
export const useSettingsSections = (): SettingsSection[] => useContributions(settingsSectionPoint);

export function useSidebarGroups(sections: readonly SettingsSection[]): SidebarGroup<SettingsSection>[] {
  const categories = useContributions(settingsCategoryPoint);
  return useMemo(() => groupSectionsByCategory(categories, sections), [categories, sections]);
}

/** The key of the page on which a setting stands. */
export const settingSectionKey = ({ pluginId, metadata: { section } }: Pick<Setting, 'pluginId' | 'metadata'>) =>
  section.includes('/') ? section : `${pluginId}/${section}`;

/** What a search can lead to. */
export function useSearchableSettings(): { setting: Setting; section: SettingsSection }[] {
  const settings = useContributions(settingPoint);
  const sections = useSettingsSections();
  return useMemo(() => {
    const sectionByKey = new Map(sections.map((section) => [section.key, section]));
    return settings.flatMap((setting) => {
      // A bare section name belongs to the setting's own plugin: plugin `p` with section `s` looks
      // for `p/s`, while `q/s` is taken as it stands. A setting whose page isn't there is left
      // out, as a hit would lead nowhere.
      const section = sectionByKey.get(settingSectionKey(setting));
      return section ? [{ setting, section }] : [];
    });
  }, [settings, sections]);
}
