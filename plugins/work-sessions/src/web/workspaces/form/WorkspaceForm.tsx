/*
 * Lays out the form of a workspace: name, identity colour and folders. The values and setters come
 * from the `form` object of `useFolderPicker`, so nothing is stored here and each edit goes up and
 * comes back as new props. With `folderChoice` a toggle stands above the folders, and its mode
 * decides whether the list of folders or the location of a new one is shown. `NameAndColorFields`
 * takes plain values in place of `form`, so that it can be used without the folder part.
 */
import { Field, FieldError, FieldGroup, FieldLabel, FormLabel, Input, ToggleGroup, ToggleGroupItem } from '@vorn/ui';
import { useId } from 'react';
import { FolderList } from './FolderList';
import { FolderLocationField } from './FolderLocationField';
import { IdentityColorPicker } from './IdentityColorPicker';
import type { WorkspaceFormState } from './useFolderPicker';

/**
 * State of the toggle, owned by the parent. It is unrelated to the type of the same name in
 * `changeFolders`, which holds a list of folders.
 */
export interface FolderChoice {
  mode: 'existing' | 'new';
  /**
   * Hears of the two known modes alone. When the value comes as an empty list, its first entry is
   * undefined, and the mode stays as it was.
   */
  onModeChange: (mode: 'existing' | 'new') => void;
  location: string | undefined;
  onChooseLocation: () => void;
}

interface WorkspaceFormProps {
  form: WorkspaceFormState;
  /**
   * Matters for the list of existing folders; in the mode "new" it is not used.
   */
  unavailablePaths?: ReadonlySet<string>;
  /** Offers to create a folder in place of taking existing ones. */
  folderChoice?: FolderChoice;
  error?: string | undefined;
}

/**
 * One shared set, so that the default is the same object at each render.
 */
const NO_PATHS: ReadonlySet<string> = new Set();

/** Fields shared by all forms of a workspace. */
export function NameAndColorFields({
  name,
  onNameChange,
  color,
  onColorChange,
  nameHelp,
  isNameInvalid = false,
  disabled = false,
  autoFocus = true,
}: {
  name: string;
  onNameChange: (name: string) => void;
  color: string;
  onColorChange: (color: string) => void;
  /**
   * Shown below the input and tied to it by `aria-describedby`. It turns to the error colour when
   * the name is invalid.
   */
  nameHelp?: string | undefined;
  isNameInvalid?: boolean;
  disabled?: boolean;
  /** The name is what one writes first. */
  autoFocus?: boolean;
}) {
  const nameId = useId();
  const helpId = useId();
  return (
    <>
      <Field data-invalid={isNameInvalid || undefined}>
        <FieldLabel htmlFor={nameId}>Workspace name</FieldLabel>
        <Input
          id={nameId}
          autoFocus={autoFocus}
          value={name}
          placeholder="e.g. My project"
          disabled={disabled}
          aria-invalid={isNameInvalid}
          aria-describedby={nameHelp ? helpId : undefined}
          onChange={(event) => onNameChange(event.target.value)}
        />
        {nameHelp && (
          <p id={helpId} className={isNameInvalid ? 'text-destructive' : 'text-muted-foreground'}>
            {nameHelp}
          </p>
        )}
      </Field>
      <Field>
        <FormLabel>Identity color</FormLabel>
        <IdentityColorPicker value={color} onChange={onColorChange} disabled={disabled} />
      </Field>
    </>
  );
}

export function WorkspaceForm({ form, unavailablePaths = NO_PATHS, folderChoice, error }: WorkspaceFormProps) {
  // Trimmed for the preview, while the input keeps the text as typed. " my app " is previewed as
  // "my app"; a name of spaces becomes '', and then the prop is left out.
  const newFolderName = form.name.trim();
  return (
    <FieldGroup>
      <NameAndColorFields
        name={form.name}
        onNameChange={form.setName}
        color={form.color}
        onColorChange={form.setColor}
      />
      <Field>
        <FormLabel>Folders</FormLabel>
        {folderChoice && (
          <ToggleGroup
            aria-label="Folder source"
            value={[folderChoice.mode]}
            onValueChange={([mode]: unknown[]) =>
              (mode === 'existing' || mode === 'new') && folderChoice.onModeChange(mode)
            }
          >
            <ToggleGroupItem value="existing">Existing folders</ToggleGroupItem>
            <ToggleGroupItem value="new">New folder</ToggleGroupItem>
          </ToggleGroup>
        )}
        {folderChoice?.mode === 'new' ? (
          <>
            <FormLabel className="text-muted-foreground">Location</FormLabel>
            <FolderLocationField
              location={folderChoice.location}
              canPickDirectories={form.canPickDirectories}
              onChoose={folderChoice.onChooseLocation}
              {...(newFolderName !== '' && { newFolderName })}
            />
          </>
        ) : (
          <FolderList form={form} unavailablePaths={unavailablePaths} />
        )}
      </Field>
      {error && <FieldError>{error}</FieldError>}
    </FieldGroup>
  );
}
