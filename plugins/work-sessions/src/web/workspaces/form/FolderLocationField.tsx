/*
 * Shows one folder location as a single row with a button that asks the parent to pick another.
 * The field keeps no path of its own: `location` comes in as a prop, and a press goes out through
 * `onChoose`. With a location and a new folder's name it previews the joined path, the parent part
 * muted. Where directories can't be picked, the button is off and a line below says why.
 */
import { Button } from '@vorn/ui';
import { Folder, FolderPlus } from 'lucide-react';
import { useState } from 'react';
import { joinFolderPath, locationPrefix } from './folderPaths';

interface FolderLocationFieldProps {
  location: string | undefined;
  /** Shows where a folder of this name would come to be. */
  newFolderName?: string;
  canPickDirectories: boolean;
  disabled?: boolean;
  onChoose: () => void;
}

export function FolderLocationField({
  location,
  newFolderName,
  canPickDirectories,
  disabled = false,
  onChoose,
}: FolderLocationFieldProps) {
  // An empty name counts as none, so the row then shows the bare location with the plain folder
  // icon.
  const Icon = newFolderName ? FolderPlus : Folder;
  // Turns true at the first press and stays so while the field is mounted, even if no folder was
  // chosen in the end.
  const [isBegun, setBegun] = useState(false);
  return (
    <>
      <div
        // As in the list of folders, for the second click on the system's "OK".
        data-filled-in={isBegun ? '' : undefined}
        className="flex min-h-control items-center gap-2 rounded-md border border-border py-1 pr-1 pl-3"
      >
        <Icon className="flex-none text-muted-foreground" />
        <span
          className="min-w-0 flex-1 truncate"
          title={location && newFolderName ? joinFolderPath(location, newFolderName) : location}
        >
          {location && newFolderName ? (
            <>
              <span className="text-muted-foreground">{locationPrefix(location)}</span>
              {newFolderName}
            </>
          ) : (
            (location ?? <span className="text-muted-foreground">No location chosen</span>)
          )}
        </span>
        <Button
          size="xs"
          variant="secondary"
          aria-label={location ? 'Change location' : 'Choose location'}
          disabled={disabled || !canPickDirectories}
          onClick={() => {
            setBegun(true);
            onChoose();
          }}
        >
          {location ? 'Change…' : 'Choose…'}
        </Button>
      </div>
      {!canPickDirectories && <p className="text-muted-foreground">Folder selection requires the desktop app.</p>}
    </>
  );
}
