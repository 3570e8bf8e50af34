/*
 * Hands the shell's app-navigation panel a settings component and a function that derives its list
 * rows from the number key series. The rows are computed from the platform and overrides passed in
 * with each call, so no state is kept here.
 */
import type { PluginSdk } from '@vorn/kernel';
import { type ShortcutsPanelImplementation } from '@vorn/plugin-shell/contracts';
import { AppNavigationSettings } from './AppNavigationSettings';
import { buildNumberKeySeries, seriesKeyLabel } from './numberKeySeries';
import { workSessionsPlugin } from '../../contracts';

/** One row for nine commands, as long as they have one modifier in common. */
const appNavigationRows: NonNullable<ShortcutsPanelImplementation['listRows']> = ({ platform, overrides }) =>
  buildNumberKeySeries(overrides, platform).flatMap((series) => {
    const label = seriesKeyLabel(series, platform);
    // An empty array makes flatMap drop the series, so one without a shared label gets no row at
    // all.
    if (label === undefined) return [];
    const { listTitle, commands } = series;
    // The joined titles let a search for any single command find the shared row.
    return [
      {
        title: listTitle,
        labels: [label],
        commands: commands.map(({ key }) => key),
        searchText: commands.map(({ title }) => title).join(' '),
      },
    ];
  });

export function registerAppNavigationPanel({ extensions }: PluginSdk): void {
  extensions.implement(workSessionsPlugin.shortcutsPanels['app-navigation'], {
    component: AppNavigationSettings,
    listRows: appNavigationRows,
  });
}
