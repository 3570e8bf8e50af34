import { SettingsRow } from '@vorn/ui';
import type { ReactNode } from 'react';

interface SettingRowProps {
  title: ReactNode;
  description: ReactNode;
  /** The control. */
  children: ReactNode;
}

export const SettingRow = ({ title, description, children }: SettingRowProps) => (
  <SettingsRow.Row>
    <SettingsRow.Content>
      <SettingsRow.Title>{title}</SettingsRow.Title>
      {/* A sentence that explains is read to its end, also in a narrow window. */}
      <SettingsRow.Description className="line-clamp-none">{description}</SettingsRow.Description>
    </SettingsRow.Content>
    <SettingsRow.Actions>{children}</SettingsRow.Actions>
  </SettingsRow.Row>
);
