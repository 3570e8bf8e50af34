import { mergeClasses, SettingsList, SettingsRow, SkeletonBlock, SkeletonText } from '@vorn/ui';
import { type ReactNode, useEffect, useState } from 'react';

const APPEARS_AFTER_MS = 300;

/** What is over in a moment shows nothing, and takes no other place than what follows. */
export function LoadingBars({
  label,
  children,
  ...props
}: {
  label: string;
  children: ReactNode;
  'data-qa-id'?: string;
}) {
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), APPEARS_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div role="status" aria-busy aria-label={label} {...props}>
      <span className="sr-only">{label}</span>
      <div aria-hidden className={mergeClasses('grid gap-2', !isLate && 'invisible')}>
        {children}
      </div>
    </div>
  );
}

/** The search and the button beside it. */
export const EnvironmentsToolbarPlaceholder = () => (
  <div className="flex gap-2">
    <SkeletonBlock className="h-control-sm min-w-40 flex-1" />
    <SkeletonBlock className="size-control-sm" />
  </div>
);

export const EnvironmentsLoading = () => (
  <LoadingBars label="Loading environments" data-qa-id="environments-conda-loading">
    <EnvironmentsToolbarPlaceholder />
    <SettingsList>
      {[1, 2, 3, 4].map((row) => (
        <SettingsRow.Row key={row}>
          <SettingsRow.Content>
            <SkeletonText className="w-32" />
            <SkeletonText className="w-64" />
          </SettingsRow.Content>
        </SettingsRow.Row>
      ))}
    </SettingsList>
  </LoadingBars>
);
