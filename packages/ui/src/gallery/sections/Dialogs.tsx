/*
 * Shows one dialog as a still picture in the page and opens the real ones from a row of buttons. A
 * single state value names the open layer; the buttons set it, and each layer compares it with its
 * own name and clears it on closing. The confirmation inside the workspace dialog has a separate
 * flag, since it has to stand above a layer that stays open. The actions only close layers and
 * delete nothing.
 */
import { useState } from 'react';
import { Button } from '../../button/Button';
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandShortcut,
} from '../../commands/Command';
import { CommandPalette } from '../../commands/CommandPalette';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '../../dialogs/AlertDialog';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../dialogs/Dialog';
import { dialogDescriptionClass, dialogPopupClass, dialogTitleClass } from '../../dialogs/dialogClasses';
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '../../dialogs/Sheet';
import { mergeClasses } from '../../styling/mergeClasses';
import { Line, Picture, Section } from '../Sheet';

/**
 * Used by the picture and by both question dialogs, so that the still and the real ones can be
 * compared with the same words.
 */
const question = 'Delete session and worktree?';
const consequences =
  'Deleting the worktree loses its uncommitted changes and unpushed commits. Keep it to delete only the session.';

/**
 * Wears the classes of a real popup, with a second set that puts it back into the flow of the
 * page: static, without translation or a limit to its height. Title and description are plain
 * elements with the shared classes, as there is no open dialog around them.
 */
const OpenDialog = () => (
  <Picture
    className={mergeClasses(
      dialogPopupClass,
      'static z-auto max-h-none w-full max-w-96 translate-none overflow-hidden',
    )}
  >
    <div className="grid gap-1.5">
      <div className={dialogTitleClass}>{question}</div>
      <p className={dialogDescriptionClass}>{consequences}</p>
    </div>
    <div className="on-tint rounded-md bg-state-selected px-3 py-2">
      Cache settings schema
      <div className="text-muted-foreground">vorn/settings-schema · Worktree</div>
    </div>
    <DialogFooter>
      <Button variant="outline">Cancel</Button>
      <Button variant="outline">Keep worktree</Button>
      <Button variant="destructive">Delete both</Button>
    </DialogFooter>
  </Picture>
);

/**
 * The layers that exclude each other. Each name is used twice, by an opener and by the layer it
 * opens.
 */
type Layer = 'question' | 'small question' | 'dialog' | 'sheet' | 'palette';

export function Dialogs() {
  // Undefined while none is open. Because there is one value for all five, setting another name
  // closes the layer that was open.
  const [open, setOpen] = useState<Layer>();
  // Not a `Layer`: naming the confirmation in `open` would close the workspace dialog beneath it.
  const [isAsking, setAsking] = useState(false);
  // The properties that tie a layer to `open`, meant to be spread on its root component.
  const layer = (name: Layer) => ({
    open: open === name,
    // Covers the closings that the component asks for itself. For `sheet`, false sets undefined
    // and true sets `sheet`.
    onOpenChange: (isOpen: boolean) => setOpen(isOpen ? name : undefined),
  });
  // Only sets the name. The layers are rendered apart from their buttons, so no trigger component
  // links the two.
  const opener = (name: Layer, label: string) => (
    <Button variant="outline" onClick={() => setOpen(name)}>
      {label}
    </Button>
  );
  // The two questions differ only in size, which is derived from the name. Buttons and commands
  // that finish a layer set the state themselves. After "Delete workspace" only the confirmation
  // goes away, and "Edit workspace" is still open below it.
  return (
    <Section title="Dialogs">
      <OpenDialog />
      <Line>
        {opener('question', 'Question')}
        {opener('small question', 'Small question')}
        {opener('dialog', 'Dialog')}
        {opener('sheet', 'Sheet')}
        {opener('palette', 'Palette')}
      </Line>
      {(['question', 'small question'] as const).map((name) => (
        <AlertDialog key={name} {...layer(name)}>
          <AlertDialogContent size={name === 'question' ? 'default' : 'sm'}>
            <AlertDialogHeader>
              <AlertDialogTitle>{question}</AlertDialogTitle>
              <AlertDialogDescription>{consequences}</AlertDialogDescription>
            </AlertDialogHeader>
            <AlertDialogFooter>
              <AlertDialogCancel>Cancel</AlertDialogCancel>
              <AlertDialogAction variant="destructive" onClick={() => setOpen(undefined)}>
                Delete both
              </AlertDialogAction>
            </AlertDialogFooter>
          </AlertDialogContent>
        </AlertDialog>
      ))}
      <Dialog {...layer('dialog')}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>Edit workspace</DialogTitle>
            <DialogDescription>Its name and its folders.</DialogDescription>
          </DialogHeader>
          <DialogFooter showCloseButton>
            <Button variant="destructive" onClick={() => setAsking(true)}>
              Delete…
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
      <AlertDialog open={isAsking} onOpenChange={setAsking}>
        <AlertDialogContent size="sm">
          <AlertDialogHeader>
            <AlertDialogTitle>Delete the workspace?</AlertDialogTitle>
            <AlertDialogDescription>Its folders stay where they are.</AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AlertDialogCancel>Cancel</AlertDialogCancel>
            <AlertDialogAction variant="destructive" onClick={() => setAsking(false)}>
              Delete workspace
            </AlertDialogAction>
          </AlertDialogFooter>
        </AlertDialogContent>
      </AlertDialog>
      <Sheet {...layer('sheet')}>
        <SheetContent>
          <SheetHeader>
            <SheetTitle>Sessions</SheetTitle>
            <SheetDescription>What a narrow window shows in place of the sidebar.</SheetDescription>
          </SheetHeader>
        </SheetContent>
      </Sheet>
      <CommandPalette {...layer('palette')}>
        <Command label="Commands">
          <CommandInput placeholder="Type a command…" />
          <CommandList>
            <CommandEmpty>No commands found.</CommandEmpty>
            <CommandGroup heading="Sessions">
              <CommandItem onSelect={() => setOpen(undefined)}>
                New session <CommandShortcut>Ctrl+N</CommandShortcut>
              </CommandItem>
              <CommandItem onSelect={() => setOpen(undefined)}>Next session</CommandItem>
              <CommandItem disabled>Previous session</CommandItem>
            </CommandGroup>
          </CommandList>
        </Command>
      </CommandPalette>
    </Section>
  );
}
