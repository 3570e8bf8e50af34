/*
 * Shows a searchable palette of pane kinds whenever a new-tab request is set. The request is
 * shared state written by commands elsewhere: it opens the palette, gives it its title and carries
 * the place for the new pane. Closing the palette clears the request, and choosing an entry clears
 * it and launches the kind.
 */
import { useValue } from '@vorn/kernel/react';
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandPalette,
  CommandShortcut,
  useKeysForDialog,
} from '@vorn/ui';
import { usePaneLauncher } from '../panes/openPaneIn';
import type { PaneKindEntry } from '../panes/paneKinds';
import { newTabRequest } from './newTabRequest';

interface NewTabPickerProps {
  isOpen: boolean;
  onClose: () => void;
  title: string;
  /**
   * Kinds that are not addable are left out of the list, while those with an unavailable hint stay
   * visible but disabled, with the hint as the reason.
   */
  entries: readonly PaneKindEntry[];
  onLaunch: (kind: PaneKindEntry) => void;
}

function NewTabPicker({ isOpen, onClose, title, entries, onLaunch }: NewTabPickerProps) {
  return (
    <CommandPalette
      open={isOpen}
      onOpenChange={(open) => {
        // Only closing is passed on, since opening is decided by the request alone.
        if (!open) onClose();
      }}
      title={title}
      description={`Choose what to open in the ${title.toLowerCase()}`}
      showCloseButton
      className="top-1/2 -translate-y-1/2 sm:max-w-96"
    >
      <Command label={title} data-qa-id="new-pane-picker">
        <CommandInput placeholder="Open a new tab…" aria-label="Tab type" />
        <CommandList label={title}>
          <CommandEmpty>No matching tab type.</CommandEmpty>
          <CommandGroup>
            {entries
              .filter(({ addable }) => addable)
              .map((entry) => (
                <CommandItem
                  key={entry.id}
                  value={entry.title}
                  keywords={entry.keywords}
                  disabled={entry.unavailableHint !== undefined}
                  aria-description={entry.unavailableHint}
                  data-qa-id={`new-pane-picker-${entry.id}`}
                  onSelect={() => {
                    // Closing first clears the shared request, but the launch still gets its
                    // place: the onLaunch callback holds the request from the render in which the
                    // entry was chosen.
                    onClose();
                    onLaunch(entry);
                  }}
                >
                  <entry.Icon className="text-muted-foreground" />
                  <span className="flex-none">{entry.title}</span>
                  {entry.unavailableHint && (
                    <CommandShortcut aria-hidden className="min-w-0 truncate">
                      {entry.unavailableHint}
                    </CommandShortcut>
                  )}
                </CommandItem>
              ))}
          </CommandGroup>
        </CommandList>
      </Command>
    </CommandPalette>
  );
}

/** Answers the commands that ask for a new tab or group in the session. */
export function NewTabPickerHost({ workSessionId }: { workSessionId: string }) {
  // An undefined request means closed. The palette stays rendered even then, which is why its
  // title needs a fallback.
  const request = useValue(newTabRequest);
  // Runs on every render with the open state as its argument, because a hook may not be called
  // conditionally.
  useKeysForDialog(request !== undefined);
  const { kinds, launch } = usePaneLauncher(workSessionId);
  return (
    <NewTabPicker
      isOpen={request !== undefined}
      onClose={() => newTabRequest.set(undefined)}
      title={request?.title ?? 'New tab'}
      entries={kinds.inSession}
      onLaunch={(kind) => launch(kind, request?.place)}
    />
  );
}
