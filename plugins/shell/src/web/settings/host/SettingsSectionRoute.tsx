/*
 * Shows the settings page that the address names, or a notice when no section has that id. A found
 * section is remembered as the last one, and its component is rendered inside two contexts: the
 * section's metadata, and the wanted setting with a callback that reports it as reached. That
 * callback, or a timer in its stead, takes the setting out of the address again.
 */
import { useNavigate } from '@tanstack/react-router';
import { ContributionView } from '@vorn/kernel/react';
import {
  SectionInformationContext,
  SettingsList,
  SettingsSectionHeading,
  SettingTargetContext,
  SettingRow,
  SkeletonText,
} from '@vorn/ui';
import { useCallback, useEffect, useMemo } from 'react';
import { lastSection } from './lastSection';
import type { SettingsSection } from './settingsSections';

/** A setting that no row claims is not looked for any longer. */
const TARGET_MS = 3000;

/** The setting that the address names, until its row has come into view. */
function useSettingTargetState(target: string | undefined) {
  const navigate = useNavigate();
  const onReached = useCallback(() => {
    // Drops only `setting` and keeps whatever else the search holds.
    const search = ({ setting: _reached, ...others }: Record<string, unknown>) => others;
    void navigate({ to: '.', search, replace: true, resetScroll: false } as never);
  }, [navigate]);
  // Each new target starts its own three seconds. Once the setting has left the address, the
  // target is undefined and the cleanup stops the timer.
  useEffect(() => {
    if (target === undefined) return undefined;
    const timer = setTimeout(onReached, TARGET_MS);
    return () => clearTimeout(timer);
  }, [target, onReached]);
  return useMemo(() => ({ target, onReached }), [target, onReached]);
}

/** Only for a page that takes long to load. */
const LoadingPage = () => (
  <div role="status" aria-label="Loading settings" className="animate-late">
    <SettingsList>
      {[1, 2, 3].map((row) => (
        <SettingRow
          key={row}
          title={<SkeletonText className="w-32" />}
          description={<SkeletonText className="w-72 max-w-full" />}
        />
      ))}
    </SettingsList>
  </div>
);

interface SettingsSectionRouteProps {
  /** The local id, as the address names it. */
  id: string;
  section: SettingsSection | undefined;
  setting: string | undefined;
}

/** The page that the address names. */
export function SettingsSectionRoute({ id, section, setting }: SettingsSectionRouteProps) {
  const target = useSettingTargetState(setting);
  const shownId = section?.id;
  // An id without a section is not stored, so a mistyped address doesn't replace the last good
  // page.
  useEffect(() => {
    if (shownId !== undefined) lastSection.set(shownId);
  }, [shownId]);
  if (!section) {
    return (
      <SettingsSectionHeading
        title="Section not found"
        description={
          <>
            No plugin provides a settings section named <code>{id}</code>.
          </>
        }
      />
    );
  }
  return (
    <SectionInformationContext value={section.metadata}>
      <SettingTargetContext value={target}>
        <ContributionView
          key={section.key}
          contribution={section}
          select={({ component }) => component}
          loading={<LoadingPage />}
        />
      </SettingTargetContext>
    </SectionInformationContext>
  );
}
