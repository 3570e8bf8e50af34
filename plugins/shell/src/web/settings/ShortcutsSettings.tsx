import { ContributionView, useContributions } from '@vorn/kernel/react';
import { shortcutsPanelPoint } from '@vorn/plugin-shell/contracts';
import { SettingsSectionHeading } from '@vorn/ui';
import { ShortcutsList } from '../overlays/ShortcutsList';

/** What plugins let people choose about their keys, and all keys in force. */
export default function ShortcutsSettings() {
  const panels = useContributions(shortcutsPanelPoint);
  return (
    <>
      <SettingsSectionHeading />
      {panels.map((panel) => (
        <ContributionView key={panel.key} contribution={panel} select={({ component }) => component} />
      ))}
      <ShortcutsList />
    </>
  );
}
