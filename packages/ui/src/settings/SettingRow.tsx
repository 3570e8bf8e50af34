import { type ReactNode, useId } from 'react';
import { FieldError } from '../forms/Field';
import { SettingsRow } from '../items/SettingsRow';
import { SettingTarget } from './SettingTarget';

interface SettingRowProps {
  title: ReactNode;
  description?: ReactNode;
  /** The key of the `vorn.shell/setting` contribution that leads a search here. */
  setting?: string | undefined;
  /** The id of the control whose label the title is. */
  controlId?: string | undefined;
  /** What went wrong with the last change. */
  error?: string | undefined;
  /** The control. */
  children?: ReactNode;
  /** Belongs to the setting and needs the whole width. */
  below?: ReactNode;
}

/** One setting in a `SettingsList`. */
export function SettingRow({ title, description, setting, controlId, error, children, below }: SettingRowProps) {
  const id = useId();
  // A button is called "View" or "Add": what of, the row says.
  const group = !controlId && {
    role: 'group',
    'aria-labelledby': `${id}title`,
    'aria-describedby': description ? `${id}description` : undefined,
  };
  const content = (
    <>
      <SettingsRow.Row>
        <SettingsRow.Content>
          {/* Both are read to their end, also in a narrow window. */}
          <SettingsRow.Title id={`${id}title`} className="whitespace-normal">
            {controlId ? <label htmlFor={controlId}>{title}</label> : title}
          </SettingsRow.Title>
          {description && (
            <SettingsRow.Description id={`${id}description`} className="line-clamp-none">
              {description}
            </SettingsRow.Description>
          )}
        </SettingsRow.Content>
        {children && <SettingsRow.Actions>{children}</SettingsRow.Actions>}
      </SettingsRow.Row>
      {error && <FieldError className="px-4 pb-3">{error}</FieldError>}
      {below && <div className="px-4 pb-4">{below}</div>}
    </>
  );
  // With the line above it, a row is as high as the first.
  const className = 'not-first:[&>[data-slot=settings-row]]:min-h-14.75';
  return setting === undefined ? (
    <div {...group} className={className}>
      {content}
    </div>
  ) : (
    <SettingTarget {...group} setting={setting} className={className}>
      {content}
    </SettingTarget>
  );
}
