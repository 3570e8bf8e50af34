/*
 * Draws grey placeholder groups in the layout of a settings list while the installed items load.
 */
import { LoadingBars, SettingsList, SettingsRow, SkeletonBlock, SkeletonText } from '@vorn/ui';

/**
 * The number of rows in each placeholder group. The numbers also serve as React keys, so no two of
 * them may be the same.
 */
const GROUPS = [3, 2];

export const InstalledLoading = () => (
  <LoadingBars label="Loading installed items">
    {GROUPS.map((rows) => (
      <div key={rows} className="mb-4 grid gap-2">
        <SkeletonText className="w-16" />
        <SettingsList>
          {Array.from({ length: rows }, (_, index) => (
            <SettingsRow.Row key={index}>
              <SkeletonBlock className="size-4" />
              <SettingsRow.Content>
                <SkeletonText className="w-32" />
                <SkeletonText className="w-64" />
              </SettingsRow.Content>
              <SkeletonText className="w-24" />
            </SettingsRow.Row>
          ))}
        </SettingsList>
      </div>
    ))}
  </LoadingBars>
);
