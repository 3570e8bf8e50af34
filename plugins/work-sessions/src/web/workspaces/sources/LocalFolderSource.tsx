/*
 * Makes a workspace either from folders that exist or from one new folder, with a single form for
 * both modes. Values derived on each render decide whether creating is possible, and the screen
 * goes to `present`, which draws it. While the person types, the draft and the raw entries are
 * reported to the host, so the form can be filled again after they went elsewhere. `submit` sends
 * the mode's own payload and passes the result to `onCreated`.
 */
import { messageOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { type WorkspaceSourceProps, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useState } from 'react';
import { folderNameError, joinFolderPath } from '../form/folderPaths';
import { useFolderPicker } from '../form/useFolderPicker';
import { type FolderChoice, WorkspaceForm } from '../form/WorkspaceForm';
import { useReportDraft, useWorkspaceSourceHost } from './sourceHost';

/** A workspace of folders on this computer, or of one that is made for it. */
export function LocalFolderSource({ onCreated, children: present }: WorkspaceSourceProps) {
  const { defaultLocation, pickLocation, origin, entered, onEntered } = useWorkspaceSourceHost();
  // Keeps `entered` as it was on the first render. The effect below reports back through
  // `onEntered`, and the starting values must not follow that echo.
  const [before] = useState(entered);
  const workspaces = useDomainObject(workspacesObject);
  const form = useFolderPicker(before?.fields);
  const [mode, setMode] = useState<FolderChoice['mode']>(before?.mode ?? 'existing');
  const [chosenLocation, setChosenLocation] = useState(before?.location);
  const [isBusy, setBusy] = useState(false);

  const isNew = mode === 'new';
  const name = form.name.trim();
  const nameError = isNew && name !== '' ? folderNameError(name) : undefined;
  // The pick and the default stay apart, so a default that arrives late still fills in, but never
  // replaces a choice.
  const location = chosenLocation ?? defaultLocation;
  const newPath = location !== undefined && name !== '' && !nameError ? joinFolderPath(location, name) : undefined;
  const canCreate = isNew ? newPath !== undefined : form.folders.length > 0;
  const newPaths = newPath === undefined ? [] : [newPath];
  useReportDraft({ name, color: form.color, folders: isNew ? newPaths : form.folders.map(({ path }) => path) });

  // Without a dependency list this runs after every render. It reports `chosenLocation` and not
  // `location`, so that a mere default does not come back as a choice.
  useEffect(() => {
    const { color, folders } = form;
    onEntered?.({ fields: { name: form.name, color, folders }, mode, location: chosenLocation });
  });

  const chooseLocation = async () => {
    form.setError(undefined);
    try {
      const picked = await pickLocation(location);
      if (picked) setChosenLocation(picked);
    } catch (error) {
      form.setError(messageOf(error, 'Could not open the folder picker.'));
    }
  };
  const submit = async () => {
    form.setError(undefined);
    // `form.validate` concerns only existing folders; in the new mode `canCreate` already requires
    // a valid name and a location.
    if (!workspaces || !canCreate || (!isNew && !form.validate())) return;
    setBusy(true);
    try {
      // A new folder's path is sent twice, as the primary folder and as a folder to create. With
      // the origin `dialog`, the source is `dialog-new-folder` in the new mode and `dialog` in the
      // other.
      const created = await workspaces.methods.create({
        color: form.color,
        ...(isNew
          ? {
              name,
              folders: newPaths.map((path) => ({ path, isPrimary: true })),
              createFolders: newPaths,
              source: `${origin}-new-folder`,
            }
          : { name: form.name, folders: [...form.folders], source: origin }),
      });
      onCreated(created);
    } catch (error) {
      form.setError(messageOf(error, 'Could not save workspace.'));
      // Busy ends only on failure. After success it stays set, so the button cannot create the
      // same workspace again.
      setBusy(false);
    }
  };

  return present({
    description: 'Use folders on this computer, or make a new one.',
    busy: isBusy,
    primary: {
      label: isBusy ? 'Saving…' : 'Create workspace',
      disabled: !canCreate || isBusy,
      onClick: () => void submit(),
    },
    body: (
      <WorkspaceForm
        form={form}
        error={form.error ?? nameError}
        folderChoice={{
          mode,
          location,
          onModeChange(next) {
            setMode(next);
            form.setError(undefined);
          },
          onChooseLocation: () => void chooseLocation(),
        }}
      />
    ),
  });
}
