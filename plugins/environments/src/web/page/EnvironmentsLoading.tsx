/*
 * Draws skeletons in the outline of the environment list, so the layout is already there while
 * data loads. The toolbar part is separate because the pending view of a single environment shows
 * it too.
 */
import { LoadingBars, SettingsList, SettingsRow, SkeletonBlock, SkeletonText } from '@vorn/ui';

/** The search and the button beside it. */
export const EnvironmentsToolbarPlaceholder = () => (
  <div className="flex gap-2">
    <SkeletonBlock className="h-control-sm min-w-40 flex-1" />
    <SkeletonBlock className="size-control-sm" />
  </div>
);

/**
 * The row numbers serve only as React keys.
 */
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
