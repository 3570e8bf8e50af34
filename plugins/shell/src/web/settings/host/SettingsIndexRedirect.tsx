/*
 * Swaps the bare settings address for that of a page, which is chosen while rendering and opened
 * in a layout effect. The history entry is replaced, so going back doesn't land on the redirect
 * again. Without a page to choose, an empty state is shown.
 */
import { useNavigate } from '@tanstack/react-router';
import { EmptyState } from '@vorn/ui';
import { useLayoutEffect } from 'react';
import { lastSection } from './lastSection';
import { useSearchableSettings, useSettingsSections, useSidebarGroups } from './settingsSections';

/** Goes on to the page of the wanted setting, else to the one that was shown last. */
export function SettingsIndexRedirect({ setting }: { setting: string | undefined }) {
  const navigate = useNavigate();
  const wanted = useSearchableSettings().find((entry) => entry.setting.key === setting)?.section.id;
  const listed = useSidebarGroups(useSettingsSections()).flatMap(({ sections }) => sections.map(({ id }) => id));
  const last = lastSection.get();
  // A remembered id counts only while the sidebar lists it: with a and b listed and c remembered,
  // a opens.
  const id = wanted ?? listed.find((one) => one === last) ?? listed[0];
  const search = wanted === undefined ? undefined : setting;
  useLayoutEffect(() => {
    if (id === undefined) return;
    void navigate({
      to: `/settings/${id}`,
      search: search === undefined ? {} : { setting: search },
      replace: true,
    } as never);
  }, [navigate, id, search]);
  if (id !== undefined) return null;
  return (
    <EmptyState
      className="flex-1"
      title="No settings yet"
      description="Plugins that have settings will list them here."
    />
  );
}
