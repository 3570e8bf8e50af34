/*
 * Shows the notebook settings as a list of switches behind the account gate. The switches read the
 * notebooks object's state, and a flip sends just that one setting through `updateSettings`. No
 * local copy of the values is kept, so after a failed save the switch still shows the stored
 * value, with the message under the list.
 */
import { messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { FieldError, SettingRow, SettingsList, SettingsSectionHeading, Switch } from '@vorn/ui';
import { useState } from 'react';
import { DEFAULT_NOTEBOOK_SETTINGS, type NotebookSettings, notebooksObject } from '../../contracts';
import { NotebookAccountGate } from '../NotebookAccountGate';

/**
 * Each `name` both reads the value and becomes the key of the change that is sent. The `id` is
 * also the end of the setting's address, as in `vorn.notebook/notebook-trust-new-notebooks`.
 */
const ROWS: readonly { name: keyof NotebookSettings; id: string; title: string; description: string }[] = [
  {
    name: 'autoCreateEnvironmentFile',
    id: 'notebook-auto-create-environment',
    title: 'Automatically create environment.yml',
    description: 'Give new notebooks a shared conda environment in their workspace.',
  },
  {
    name: 'trustNewNotebooks',
    id: 'notebook-trust-new-notebooks',
    title: 'Trust new notebooks',
    description: 'Skip the dependency approval prompt for new notebooks.',
  },
];

export const NotebookSettingsPage = () => (
  <NotebookAccountGate heading={<SettingsSectionHeading />}>
    <NotebookSettingsSection />
  </NotebookAccountGate>
);

function NotebookSettingsSection() {
  const notebooks = useDomainObject(notebooksObject);
  // The defaults stand in until the object has settings; without the object the switches are
  // disabled as well.
  const settings = useDomainState(notebooksObject, (state) => state.settings) ?? DEFAULT_NOTEBOOK_SETTINGS;
  // One flag for all rows, so a second switch cannot be flipped while a save is under way.
  const [isSaving, setSaving] = useState(false);
  const [failure, setFailure] = useState<string>();
  const save = async (changes: Partial<NotebookSettings>) => {
    setSaving(true);
    setFailure(undefined);
    try {
      await notebooks?.methods.updateSettings(changes);
    } catch (error) {
      setFailure(messageOf(error, 'Could not save the setting.'));
    }
    // Reached after success and failure alike, because the catch keeps the error here.
    setSaving(false);
  };
  return (
    <div data-qa-id="notebook-settings" className="contents">
      <SettingsSectionHeading />
      <SettingsList>
        {ROWS.map(({ name, id, title, description }) => (
          <SettingRow key={name} setting={`vorn.notebook/${id}`} controlId={id} title={title} description={description}>
            <Switch
              id={id}
              data-qa-id={id}
              aria-label={title}
              disabled={!notebooks || isSaving}
              checked={settings[name]}
              onCheckedChange={(isOn) => void save({ [name]: isOn })}
            />
          </SettingRow>
        ))}
      </SettingsList>
      {failure && <FieldError>{failure}</FieldError>}
    </div>
  );
}
