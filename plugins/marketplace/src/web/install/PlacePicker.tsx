/*
 * Lets a person pick where to install: everywhere, or in one or more workspaces from a searchable
 * list. The choice is held by the parent, and only the open state of the popover lives here. Each
 * pick sends a complete new choice up, and the trigger's icon and label follow from what comes
 * back. Places that already have the item stay in the list, disabled and marked.
 */
import {
  Button,
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandShortcut,
  Popover,
  PopoverContent,
  PopoverTrigger,
} from '@vorn/ui';
import { ChevronsUpDown } from 'lucide-react';
import { useState } from 'react';
import type { InstalledItem, MarketplaceTarget } from '../../contracts';
import { ALL_WORKSPACES, isInstalledGlobally, remainingTargets } from '../model/installations';
import { AllWorkspacesIcon, WorkspaceIcon } from '../PlaceIcon';
import { type PlaceChoice, placesLabel, placesOf } from './installPlaces';

interface PlacePickerProps {
  id: string;
  /**
   * Expected to be already cut down to what is possible, as the dialog does with possibleChoice; a
   * chosen workspace is not checked against the installations again here.
   */
  choice: PlaceChoice;
  onChoiceChange: (choice: PlaceChoice) => void;
  installations: readonly InstalledItem[];
  targets: readonly MarketplaceTarget[];
}

/** All workspaces, or some of them. */
export function PlacePicker({ id, choice, onChoiceChange, installations, targets }: PlacePickerProps) {
  const [isOpen, setOpen] = useState(false);
  // "All" counts as no single workspace, so the first one picked afterwards starts a list of one.
  const chosen = choice === 'all' ? [] : choice;
  const available = remainingTargets(installations, targets);
  const hasGlobal = isInstalledGlobally(installations);
  // Three places read "3 workspaces", one reads as its own name, and none reads "Select a
  // location". Ids without a target are dropped before the count.
  const label = placesLabel(placesOf(choice, targets));
  // Closes the popover, as nothing can be added to all workspaces. Picking single ones leaves it
  // open for more.
  const chooseAll = () => {
    onChoiceChange('all');
    setOpen(false);
  };
  // From a and b, toggling b gives a, and toggling c gives a, b, c. New ids go to the end, and the
  // first one lends the trigger its icon.
  const toggle = (workspaceId: string) =>
    onChoiceChange(
      chosen.includes(workspaceId) ? chosen.filter((one) => one !== workspaceId) : [...chosen, workspaceId],
    );
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        render={
          <Button
            id={id}
            // The label beside it would be its whole name.
            aria-label={`Install in: ${label}`}
            variant="outline"
            className="w-full justify-start gap-2 px-2.5 font-normal"
            data-qa-id="marketplace-place-picker"
          />
        }
      >
        {choice === 'all' ? (
          <AllWorkspacesIcon />
        ) : (
          <WorkspaceIcon target={targets.find((target) => target.id === chosen[0])} />
        )}
        <span className="min-w-0 flex-1 truncate text-left">{label}</span>
        <ChevronsUpDown className="text-muted-foreground" />
      </PopoverTrigger>
      <PopoverContent align="start" className="w-(--anchor-width) p-0">
        <Command label="Search workspaces">
          <CommandInput placeholder="Search workspaces" />
          <CommandList>
            <CommandEmpty>No workspaces found.</CommandEmpty>
            <CommandGroup>
              <CommandItem
                value={ALL_WORKSPACES}
                disabled={hasGlobal}
                data-checked={choice === 'all'}
                onSelect={chooseAll}
              >
                <AllWorkspacesIcon />
                {ALL_WORKSPACES}
                {hasGlobal && <CommandShortcut>Already installed</CommandShortcut>}
              </CommandItem>
              {targets.map((target) => {
                // Compares by identity, so remainingTargets has to return the very objects from
                // targets; copies would make each workspace look installed. The search value of
                // the entry includes the directory, so workspaces with the same name can still be
                // told apart by typing.
                const isInstalled = !available.includes(target);
                return (
                  <CommandItem
                    key={target.id}
                    value={`${target.name} ${target.directory}`}
                    disabled={isInstalled}
                    data-checked={chosen.includes(target.id)}
                    onSelect={() => toggle(target.id)}
                  >
                    <WorkspaceIcon target={target} />
                    <span className="truncate">{target.name}</span>
                    {isInstalled && <CommandShortcut>Installed</CommandShortcut>}
                  </CommandItem>
                );
              })}
            </CommandGroup>
          </CommandList>
        </Command>
      </PopoverContent>
    </Popover>
  );
}
