import { type ReactNode, useId } from 'react';
import { Switch } from '../forms/Switch';
import { SettingOptions } from './SettingOption';
import { SettingRow } from './SettingRow';

interface SettingSwitchRowProps {
  /** As for a `SettingRow`. */
  setting?: string;
  title: string;
  description?: ReactNode;
  checked: boolean;
  disabled?: boolean;
  onCheckedChange: (isOn: boolean) => void;
  /** The `SettingOption`s of a setting that is on. */
  children?: ReactNode;
}

/** A setting that is on or off. */
export function SettingSwitchRow({ setting, title, description, children, ...choice }: SettingSwitchRowProps) {
  const id = useId();
  return (
    <SettingRow
      setting={setting}
      controlId={id}
      title={title}
      description={description}
      below={choice.checked && children ? <SettingOptions>{children}</SettingOptions> : undefined}
    >
      <Switch id={id} {...choice} />
    </SettingRow>
  );
}
