/*
 * Shows what lies above or between the content: tabs, badges, dialogs, menus, toasts, notices and
 * empty states. Most parts are fixed examples that keep their own state. The dialogs share one
 * state, which names the layer that is open. The dropdown and the context menu share one set of
 * entries. Toasts are different, as a press calls a function and the toaster mounted elsewhere on
 * the page draws the result.
 */
import {
  Archive,
  CircleHelp,
  FileDiff,
  Info,
  Pencil,
  Pin,
  RefreshCw,
  ShieldAlert,
  Trash2,
  TriangleAlert,
} from 'lucide-react';
import { useState } from 'react';
import { Button } from '../button/Button';
import { Command, CommandEmpty, CommandGroup, CommandInput, CommandItem, CommandList } from '../commands/Command';
import { CommandPalette } from '../commands/CommandPalette';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '../dialogs/AlertDialog';
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '../dialogs/Dialog';
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '../dialogs/Sheet';
import { Alert, AlertDescription, AlertTitle } from '../display/Alert';
import { Avatar, AvatarFallback, AvatarGroup, AvatarGroupCount } from '../display/Avatar';
import { Badge } from '../display/Badge';
import { Empty, EmptyContent, EmptyDescription, EmptyHeader, EmptyIcon, EmptyTitle } from '../display/Empty';
import { Kbd, KbdGroup } from '../display/Kbd';
import { Progress } from '../display/Progress';
import { SkeletonText } from '../display/Skeleton';
import { Spinner } from '../display/Spinner';
import { toast } from '../display/Toaster';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../layout/Tabs';
import { ContextMenu, ContextMenuContent, ContextMenuTrigger } from '../menus/ContextMenu';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuGroup,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../menus/DropdownMenu';
import {
  Popover,
  PopoverContent,
  PopoverDescription,
  PopoverHeader,
  PopoverTitle,
  PopoverTrigger,
} from '../popups/Popover';
import { Tooltip, TooltipContent, TooltipTrigger } from '../popups/Tooltip';
import { Line, Section } from './Sheet';

/**
 * Each word is key, value and label of a tab and also the text of its panel. The default value and
 * the disabled check below repeat two of them as strings, so renaming one here means renaming it
 * there.
 */
const tabs = ['Overview', 'Packages', 'Channels'];

/**
 * Both tab variants come from the same loop, and "Channels" is disabled in the line variant alone,
 * so that a disabled tab can be compared with a usable one. Every tab has a panel with the same
 * value, which is how the two find each other. The tooltip trigger is rendered as a Button, which
 * avoids one button inside another. The spinner is hidden from screen readers because the word
 * beside it says the same.
 */
export const TabsAndBadges = () => (
  <Section title="Tabs, badges, keys">
    <Line className="gap-x-6">
      {(['default', 'line'] as const).map((variant) => (
        <Tabs key={variant} defaultValue="Overview">
          <TabsList variant={variant} aria-label={`Tabs (${variant})`}>
            {tabs.map((tab) => (
              <TabsTrigger key={tab} value={tab} disabled={variant === 'line' && tab === 'Channels'}>
                {tab}
              </TabsTrigger>
            ))}
          </TabsList>
          {tabs.map((tab) => (
            <TabsContent key={tab} value={tab} className="text-muted-foreground">
              {tab}
            </TabsContent>
          ))}
        </Tabs>
      ))}
    </Line>
    <Line>
      <Badge>Default</Badge>
      <Badge variant="soft">Soft</Badge>
      <Badge variant="secondary">Secondary</Badge>
      <Badge variant="outline">Outline</Badge>
      <Badge variant="destructive">Failed</Badge>
    </Line>
    <Line>
      <KbdGroup>
        <Kbd>Ctrl</Kbd>
        <Kbd>Shift</Kbd>
        <Kbd>P</Kbd>
      </KbdGroup>
      <Tooltip>
        <TooltipTrigger render={<Button variant="outline" />}>Rest here</TooltipTrigger>
        <TooltipContent>
          Toggle carousel <Kbd>Ctrl+Alt+C</Kbd>
        </TooltipContent>
      </Tooltip>
      <Avatar>
        <AvatarFallback>ML</AvatarFallback>
      </Avatar>
      <AvatarGroup>
        {['AK', 'BO'].map((initials) => (
          <Avatar key={initials}>
            <AvatarFallback>{initials}</AvatarFallback>
          </Avatar>
        ))}
        <AvatarGroupCount>+2</AvatarGroupCount>
      </AvatarGroup>
    </Line>
    <Line className="gap-5">
      <Line className="gap-1.5">
        <Spinner className="text-info" aria-hidden /> Working
      </Line>
      <Line className="gap-1.5">
        <ShieldAlert className="text-warning" /> Requires approval
      </Line>
      <Line className="gap-1.5">
        <CircleHelp className="text-warning" /> Requires input
      </Line>
    </Line>
  </Section>
);

/**
 * The names of the layers that can be open. A new one needs a name here, a button that sets it and
 * a component that takes its props.
 */
type Layer = 'question' | 'dialog' | 'sheet' | 'palette';

/**
 * The buttons set the name of a layer, and the layer with that name opens. The layers are always
 * rendered next to each other and decide by their open prop whether to show. Closing runs back
 * through the same state, whether the layer reports it or one of its actions sets it.
 */
export function Dialogs() {
  // Undefined means that nothing is open. One value instead of four flags makes it impossible for
  // two layers to be open at once.
  const [open, setOpen] = useState<Layer>();
  // Makes the two props that tie a layer to the shared state, ready to be spread. With "sheet" in
  // the state, the sheet gets open as true and the other three get false.
  const layer = (name: Layer) => ({
    open: open === name,
    // A report of true stores this layer's name, which replaces that of any other. A report of
    // false clears the state without asking which name it holds.
    onOpenChange: (isOpen: boolean) => setOpen(isOpen ? name : undefined),
  });
  // Cancel has no handler and relies on the alert dialog to report that it closes. The destructive
  // action and the two commands clear the state themselves. They do nothing else, so no session or
  // worktree is touched.
  return (
    <Section title="Dialogs">
      <Line>
        <Button variant="outline" onClick={() => setOpen('question')}>
          Question
        </Button>
        <Button variant="outline" onClick={() => setOpen('dialog')}>
          Dialog
        </Button>
        <Button variant="outline" onClick={() => setOpen('sheet')}>
          Sheet
        </Button>
        <Button variant="outline" onClick={() => setOpen('palette')}>
          Palette
        </Button>
      </Line>
      <AlertDialog {...layer('question')}>
        <AlertDialogContent>
          <AlertDialogHeader>
            <AlertDialogTitle>Delete session and worktree?</AlertDialogTitle>
            <AlertDialogDescription>
              Deleting the worktree loses its uncommitted changes and unpushed commits. Keep it to delete only the
              session.
            </AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AlertDialogCancel>Cancel</AlertDialogCancel>
            <AlertDialogAction variant="destructive" onClick={() => setOpen(undefined)}>
              Delete both
            </AlertDialogAction>
          </AlertDialogFooter>
        </AlertDialogContent>
      </AlertDialog>
      <Dialog {...layer('dialog')}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>Edit workspace</DialogTitle>
            <DialogDescription>Its name and its folders.</DialogDescription>
          </DialogHeader>
        </DialogContent>
      </Dialog>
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
              <CommandItem onSelect={() => setOpen(undefined)}>New session</CommandItem>
              <CommandItem onSelect={() => setOpen(undefined)}>Next session</CommandItem>
            </CommandGroup>
          </CommandList>
        </Command>
      </CommandPalette>
    </Section>
  );
}

/**
 * Used by both the dropdown and the context menu below, so that they offer the same entries. One
 * element can stand in two places because it is only a description, and React makes separate
 * instances for each. The entries are dropdown items, so the content of the context menu has to be
 * able to hold those. The one that destroys something stands last, behind a separator.
 */
const actions = (
  <>
    <DropdownMenuItem>
      <Pin /> Pin
    </DropdownMenuItem>
    <DropdownMenuItem>
      <Pencil /> Rename
    </DropdownMenuItem>
    <DropdownMenuItem>
      <Archive /> Archive
    </DropdownMenuItem>
    <DropdownMenuSeparator />
    <DropdownMenuItem variant="destructive">
      <Trash2 /> Delete
    </DropdownMenuItem>
  </>
);

/**
 * The triggers are rendered as Buttons, so each is one element with the look of a button and the
 * behaviour of a trigger. The context menu has an area instead, with a dashed border to show where
 * a right click counts. The grouping menu keeps its own choice, starting at "status", and its
 * label sits inside the radio group that it names. "Expand All" is there to show a disabled entry.
 */
export const Menus = () => (
  <Section title="Menus and popovers">
    <Line>
      <DropdownMenu>
        <DropdownMenuTrigger render={<Button variant="outline" />}>Actions</DropdownMenuTrigger>
        <DropdownMenuContent>{actions}</DropdownMenuContent>
      </DropdownMenu>
      <DropdownMenu>
        <DropdownMenuTrigger render={<Button variant="outline" />}>Grouping</DropdownMenuTrigger>
        <DropdownMenuContent>
          <DropdownMenuRadioGroup defaultValue="status">
            <DropdownMenuLabel>Grouping</DropdownMenuLabel>
            <DropdownMenuRadioItem value="status">Status</DropdownMenuRadioItem>
            <DropdownMenuRadioItem value="workspace">Workspace</DropdownMenuRadioItem>
            <DropdownMenuRadioItem value="updated">Updated</DropdownMenuRadioItem>
          </DropdownMenuRadioGroup>
          <DropdownMenuSeparator />
          <DropdownMenuGroup>
            <DropdownMenuItem disabled>Expand All</DropdownMenuItem>
          </DropdownMenuGroup>
        </DropdownMenuContent>
      </DropdownMenu>
      <Popover>
        <PopoverTrigger render={<Button variant="outline" />}>Popover</PopoverTrigger>
        <PopoverContent>
          <PopoverHeader>
            <PopoverTitle>Base branch</PopoverTitle>
            <PopoverDescription>The new worktree starts from its latest commit.</PopoverDescription>
          </PopoverHeader>
        </PopoverContent>
      </Popover>
      <ContextMenu>
        <ContextMenuTrigger className="rounded-md border border-dashed px-3 py-1.5 text-muted-foreground">
          Right-click here
        </ContextMenuTrigger>
        <ContextMenuContent>{actions}</ContextMenuContent>
      </ContextMenu>
    </Line>
  </Section>
);

/**
 * The two buttons call the toast function when pressed, so nothing appears until then, and each
 * press asks for a new toast. They need a mounted toaster, which the gallery renders once for the
 * whole page. The two alerts are there from the start and take the role of a note, as the alert
 * role is meant for news that a screen reader should announce at once. The progress bar stays at
 * 62 and does not move.
 */
export const Messages = () => (
  <Section title="Toasts and notices">
    <Line>
      <Button
        variant="outline"
        onClick={() =>
          toast.success('Worktree deleted', { description: 'Branch vorn/login-test and its worktree were removed.' })
        }
      >
        Success
      </Button>
      <Button
        variant="outline"
        onClick={() =>
          toast.error('Could not save the layout', { description: 'The panes went back to where they were.' })
        }
      >
        Failure
      </Button>
    </Line>
    <Progress value={62} aria-label="Loading Qwen3 8B" />
    <Alert role="note">
      <Info />
      <AlertTitle>Review first is on</AlertTitle>
      <AlertDescription>The agent asks before it edits files or runs commands.</AlertDescription>
    </Alert>
    <Alert role="note" variant="destructive">
      <TriangleAlert />
      <AlertTitle>Git could not be found</AlertTitle>
      <AlertDescription>Install it, then start Vorn again.</AlertDescription>
    </Alert>
  </Section>
);

/**
 * The two boxes differ in what the reader can do: no changes needs no action, while a failed load
 * has a content part with a button to try again. That button has no handler, as it only shows the
 * look. The boxes stand side by side from 372 pixels on, which is twice 180 and a gap of 12, and
 * below that they stack. The skeleton under them stands for the loading state.
 */
export const EmptyStates = () => (
  <Section title="Empty, loading, failed">
    <div className="grid grid-cols-[repeat(auto-fit,minmax(180px,1fr))] items-start gap-3">
      <Empty>
        <EmptyHeader>
          <EmptyIcon variant="icon">
            <FileDiff />
          </EmptyIcon>
          <EmptyTitle>No changes</EmptyTitle>
          <EmptyDescription>The working directory matches HEAD.</EmptyDescription>
        </EmptyHeader>
      </Empty>
      <Empty>
        <EmptyHeader>
          <EmptyIcon variant="icon">
            <TriangleAlert />
          </EmptyIcon>
          <EmptyTitle>The diff could not be loaded</EmptyTitle>
          <EmptyDescription>Git did not answer within 30 seconds.</EmptyDescription>
        </EmptyHeader>
        <EmptyContent>
          <Button variant="outline" size="sm">
            <RefreshCw data-icon="inline-start" />
            Try again
          </Button>
        </EmptyContent>
      </Empty>
    </div>
    <SkeletonText />
  </Section>
);
