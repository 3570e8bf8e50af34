/*
 * A form for sources that make their own folder: the source supplies `create` and the wording, and
 * the form handles name, colour, location, busy state and failures. Creating needs a valid name, a
 * location and `ready`, and the result of `create` goes straight to the host's `onCreated`. The
 * screen is handed to `present` from the host context, so the frame draws the button and the
 * cancel action. A draft is reported along the way, with a folder only once name and location
 * allow a path.
 */
import { messageOf } from '@vorn/kernel';
import { DEFAULT_IDENTITY_COLOR, type NewFolderFormProps } from '@vorn/plugin-work-sessions/contracts';
import { Alert, AlertDescription, AlertTitle, Field, FieldGroup, FormLabel } from '@vorn/ui';
import { CircleAlert } from 'lucide-react';
import { useRef, useState } from 'react';
import { FolderLocationField } from '../form/FolderLocationField';
import { folderNameError, joinFolderPath } from '../form/folderPaths';
import { NameAndColorFields } from '../form/WorkspaceForm';
import { useReportDraft, useWorkspaceSourceHost } from './sourceHost';

/**
 * The alert splits the message and keeps the ticked parts: "Run `setup` first" becomes "Run ",
 * "`setup`" and " first", and the middle one loses its ticks and is drawn as code.
 */
interface Failure {
  title: string;
  message: string;
}

/** What stands between backticks is shown as code. */
const WorkspaceFormAlert = ({ title, message }: Failure) => (
  <Alert variant="destructive">
    <CircleAlert />
    <AlertTitle>{title}</AlertTitle>
    <AlertDescription>
      {message
        .split(/(`[^`]+`)/)
        .map((part, index) => (part.startsWith('`') ? <code key={index}>{part.slice(1, -1)}</code> : part))}
    </AlertDescription>
  </Alert>
);

/** Asks for the name, the colour and the place of a workspace whose folder is yet to be made. */
export function NewFolderForm({
  description,
  choice,
  summary,
  leadingField,
  suggestedName = '',
  ready = true,
  pendingLabel,
  errorTitle,
  create,
  cancel,
}: NewFolderFormProps) {
  const { defaultLocation, canPickDirectories, pickLocation, onCreated, present } = useWorkspaceSourceHost();
  // Undefined means that nothing was typed yet, so the field follows `suggestedName` even if that
  // changes. A field that the person emptied holds an empty string and stays empty.
  const [typedName, setTypedName] = useState<string>();
  const [color, setColor] = useState<string>(DEFAULT_IDENTITY_COLOR);
  const [chosenLocation, setChosenLocation] = useState<string>();
  const [isBusy, setBusy] = useState(false);
  const [failure, setFailure] = useState<Failure>();
  // A ref and not state, because the `catch` in `submit` belongs to an older render and must still
  // see a cancel that came after it started.
  const isCancelled = useRef(false);

  const typed = typedName ?? suggestedName;
  const name = typed.trim();
  // An empty name blocks creating but shows no error, so the form does not complain before
  // anything is typed.
  const nameError = name === '' ? undefined : folderNameError(name);
  const location = chosenLocation ?? defaultLocation;
  const isNamed = name !== '' && nameError === undefined;
  const canCreate = ready && isNamed && location !== undefined && !isBusy;
  useReportDraft({ name, color, folders: isNamed && location !== undefined ? [joinFolderPath(location, name)] : [] });

  const chooseLocation = async () => {
    setFailure(undefined);
    try {
      const picked = await pickLocation(location);
      if (picked) setChosenLocation(picked);
    } catch (error) {
      const message = messageOf(error, 'Try again, or restart the app.');
      setFailure({ title: "Couldn't open the folder picker", message });
    }
  };
  const submit = async () => {
    // Covers a run that is already under way, and narrows `location` to a string for `create`.
    if (!canCreate) return;
    setBusy(true);
    setFailure(undefined);
    // Reset for each attempt, or an earlier cancel would hide the failure of this one.
    isCancelled.current = false;
    try {
      onCreated(await create({ name, color, parentPath: location }));
    } catch (error) {
      // A rejection after a cancel is what the person asked for, so it shows no alert. Busy ends
      // in both cases, which makes the form usable again.
      if (!isCancelled.current) {
        setFailure({ title: errorTitle, message: messageOf(error, 'Something went wrong.') });
      }
      setBusy(false);
    }
  };

  return present({
    ...(description !== undefined && { description }),
    ...(choice && { choice }),
    busy: isBusy,
    ...(cancel && {
      // The flag is set before the source's own cancel runs, so a rejection that it causes already
      // finds it.
      cancel: () => {
        isCancelled.current = true;
        cancel();
      },
    }),
    primary: {
      label: isBusy ? pendingLabel : 'Create workspace',
      disabled: !canCreate,
      onClick: () => void submit(),
    },
    body: (
      <FieldGroup>
        {summary}
        {leadingField}
        <NameAndColorFields
          name={typed}
          onNameChange={setTypedName}
          color={color}
          onColorChange={setColor}
          nameHelp={nameError ?? "Also used as the new folder's name."}
          isNameInvalid={nameError !== undefined}
          disabled={isBusy}
          autoFocus={!leadingField}
        />
        <Field>
          <FormLabel>Location</FormLabel>
          <FolderLocationField
            location={location}
            canPickDirectories={canPickDirectories}
            disabled={isBusy}
            onChoose={() => void chooseLocation()}
          />
        </Field>
        {failure && <WorkspaceFormAlert {...failure} />}
      </FieldGroup>
    ),
  });
}
