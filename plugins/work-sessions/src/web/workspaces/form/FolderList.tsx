/*
 * Shows the folders of a workspace form as rows, and takes more of them by drop or through the
 * system's dialog. The folders and the dragging flag live in the form state that is passed in, and
 * rows and handlers only call its methods. What is kept here concerns the chooser button: whether
 * it was used, and whether the keyboard was inside the list, so that focus can return to it when a
 * change of the folders removes the focused element.
 */
import { lastPathSegment, type WorkspaceFolderInput } from '@vorn/plugin-work-sessions/contracts';
import { Badge, Button, focusRing, mergeClasses } from '@vorn/ui';
import { Folder, FolderPlus, Plus, TriangleAlert, X } from 'lucide-react';
import { motion } from 'motion/react';
import { type DragEvent, type FocusEvent, useLayoutEffect, useRef, useState } from 'react';
import type { WorkspaceFormState } from './useFolderPicker';

interface FolderRowProps {
  folder: WorkspaceFolderInput;
  isUnavailable: boolean;
  /**
   * False for the last folder where no directories can be picked, as no other could be added in
   * its place. There one folder gives `false || 1 > 1`, and two make both removable.
   */
  isRemovable: boolean;
  form: WorkspaceFormState;
}

/**
 * `layout="position"` lets a row slide to its new place without being stretched. That relies on
 * the path as key, which keeps a row the same element when the order changes.
 */
const FolderRow = ({ folder: { path, isPrimary }, isUnavailable, isRemovable, form }: FolderRowProps) => (
  <motion.li
    layout="position"
    transition={{ type: 'spring', stiffness: 500, damping: 35, mass: 0.8 }}
    className="group flex min-h-9 items-center gap-2 pr-1 pl-3"
  >
    {isUnavailable ? (
      <TriangleAlert className="flex-none text-warning" />
    ) : (
      <Folder className="flex-none text-muted-foreground" />
    )}
    <span className="grid min-w-0 flex-1 py-1">
      <span className="truncate" title={path}>
        {lastPathSegment(path)}
      </span>
      {isUnavailable && (
        <span className="text-xs text-warning">This folder is unavailable. Select its new location or remove it.</span>
      )}
    </span>
    {isPrimary ? (
      <Badge variant="outline">Primary</Badge>
    ) : (
      <Button
        size="xs"
        variant="ghost"
        className="opacity-0 group-hover:opacity-100 focus-visible:opacity-100"
        onClick={() => form.makePrimary(path)}
      >
        Make primary
      </Button>
    )}
    <Button
      size="icon-xs"
      variant="ghost"
      aria-label={`Remove ${path}`}
      disabled={!isRemovable}
      onClick={() => form.removeFolder(path)}
    >
      <X />
    </Button>
  </motion.li>
);

/** Takes folders that are dropped on it, and shows those that there are. */
export function FolderList({
  form,
  unavailablePaths,
}: {
  form: WorkspaceFormState;
  /**
   * Matched by exact path, so a folder that is added under another path is not marked.
   */
  unavailablePaths: ReadonlySet<string>;
}) {
  const { folders, canPickDirectories, isDragging } = form;
  const missing = folders.filter(({ path }) => unavailablePaths.has(path));
  // Of several missing ones, the new places are in the same order when they all come last.
  const [isBegun, setBegun] = useState(false);
  const choose = () => {
    setBegun(true);
    // A single missing folder passes its path along, so '/a' alone gives '/a'. None or several
    // give undefined, as it would be unclear which one is meant.
    void form.chooseFolders(missing.length === 1 ? missing[0]?.path : undefined);
  };
  // Shared by the large button of the empty list and "Add folder" below the rows, of which only
  // one is rendered at a time.
  const chooser = useRef<HTMLButtonElement>(null);
  const hadKeyboard = useRef(false);
  // The first folder takes the place of the button that it was chosen with, and a removed one its own button along.
  useLayoutEffect(() => {
    // Focus falls back to the body when the focused element is removed. It is moved only in that
    // case, so focus that is elsewhere by now is left alone.
    if (hadKeyboard.current && document.activeElement === document.body) chooser.current?.focus();
  }, [folders.length]);
  const onBlur = ({ relatedTarget }: FocusEvent) => {
    // Focus that moves to another element clears the flag, and if that one is inside the list,
    // `onFocus` sets it again. Without a target the focus went nowhere, as with a removed button,
    // and the flag has to stay for the effect above.
    if (relatedTarget) hadKeyboard.current = false;
  };
  const onDragLeave = ({ currentTarget, relatedTarget }: DragEvent) => {
    // The event also comes when the pointer crosses from one child to the next. Only a target
    // outside the list, or none at all, ends the highlight.
    if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) form.setIsDragging(false);
  };
  return (
    <div
      // The second click of a double one on the system's "OK" lands beside the dialog, before the folder is known.
      data-filled-in={isBegun ? '' : undefined}
      onFocus={() => {
        hadKeyboard.current = true;
      }}
      onBlur={onBlur}
      onDragOver={(event) => {
        // Without this the browser does not allow a drop here, and `onDrop` would not be called.
        event.preventDefault();
        if (canPickDirectories) form.setIsDragging(true);
      }}
      onDragLeave={onDragLeave}
      onDrop={form.onDrop}
      className={mergeClasses(
        'rounded-lg border border-border',
        folders.length === 0 && 'border-dashed',
        isDragging && 'border-ring bg-state-hover',
      )}
    >
      {folders.length === 0 ? (
        <button
          ref={chooser}
          type="button"
          disabled={!canPickDirectories}
          onClick={choose}
          className={mergeClasses(
            'grid w-full justify-items-center gap-1 rounded-lg border border-transparent px-4 py-6 text-center',
            focusRing,
          )}
        >
          <FolderPlus className="mb-1 size-4 text-muted-foreground" />
          {canPickDirectories ? 'Drop folders here' : 'Folder selection requires the desktop app.'}
          {canPickDirectories && <span className="text-muted-foreground">or click to choose folders</span>}
        </button>
      ) : (
        <>
          <ul className="divide-y divide-border-subtle">
            {folders.map((folder) => (
              <FolderRow
                key={folder.path}
                folder={folder}
                isUnavailable={unavailablePaths.has(folder.path)}
                isRemovable={canPickDirectories || folders.length > 1}
                form={form}
              />
            ))}
          </ul>
          <div className="border-t border-border-subtle p-1">
            {canPickDirectories ? (
              <Button ref={chooser} size="sm" variant="ghost" onClick={choose}>
                <Plus />
                Add folder
              </Button>
            ) : (
              <p className="px-2 py-1 text-muted-foreground">Adding folders requires the desktop app.</p>
            )}
          </div>
        </>
      )}
    </div>
  );
}
