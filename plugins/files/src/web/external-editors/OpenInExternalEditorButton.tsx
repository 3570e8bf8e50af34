/*
 * Draws a split button: one half opens the file in the preferred target, the other unfolds a menu
 * of the available ones. Both hand the target to `open` of the model and keep no state here, so
 * icon and title follow when the model prefers another one. While the targets are unknown both
 * halves are disabled. When the list is known but empty, the menu can still be opened and says so.
 */
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
  revealActionTitle,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '@vorn/ui';
import { ChevronDown, FolderOpen, SquareArrowOutUpRight } from 'lucide-react';
import { type ExternalEditorTargets, externalEditorLabel, type OpenTarget } from './openTargets';

/** The first letters of an editor's words, for a tile in place of its mark. */
const initialsOf = (label: string): string => {
  // Several words give their initials, at most two: `Blue Pencil Pro` becomes `BP`. A single word
  // gives its first two letters, `Pencil` becoming `Pe`, and so does a first word of one or two
  // letters: `My Pencil` becomes `My`.
  const words = label.split(' ');
  const [first = ''] = words;
  return words.length > 1 && first.length > 2
    ? words
        .map((word) => word[0])
        .join('')
        .slice(0, 2)
    : first.slice(0, 2);
};

/**
 * The tile is hidden from screen readers, since the button's label or the text of the menu item
 * already names the target.
 */
const ExternalEditorIcon = ({ target }: { target: OpenTarget }) =>
  target === 'file-manager' ? (
    <FolderOpen className="mx-px" />
  ) : (
    <span
      aria-hidden
      className="grid size-4 flex-none place-items-center rounded-xs bg-state-selected-strong text-[8px] leading-none font-semibold text-foreground"
    >
      {initialsOf(externalEditorLabel(target))}
    </span>
  );

/**
 * `MacIntel` gives `Finder`, `Win32` gives `File Explorer`, and a platform that matches neither,
 * such as `Linux x86_64`, gives `Files`.
 */
function fileManagerName(platform = navigator.platform): string {
  if (/mac|iphone|ipad/i.test(platform)) return 'Finder';
  return /win/i.test(platform) ? 'File Explorer' : 'Files';
}

const labelOf = (target: OpenTarget) => (target === 'file-manager' ? fileManagerName() : externalEditorLabel(target));

/** Opens the file where it was opened last; the menu beside it has the other places. */
export function OpenInExternalEditorButton({ model }: { model: ExternalEditorTargets }) {
  const { availableTargets, preferredTarget, open } = model;
  // Serves as tooltip and as accessible name, because the button itself shows only an icon.
  const title =
    preferredTarget === null
      ? 'Open file in preferred editor'
      : preferredTarget === 'file-manager'
        ? revealActionTitle()
        : `Open file in ${labelOf(preferredTarget)}`;
  return (
    <span role="group" aria-label="Open in external editor" className="mx-0.5 flex">
      <Tooltip>
        <TooltipTrigger
          render={
            <Button
              variant="ghost"
              size="icon-xs"
              aria-label={title}
              disabled={!preferredTarget}
              onClick={() => preferredTarget && void open(preferredTarget)}
            />
          }
        >
          {preferredTarget ? <ExternalEditorIcon target={preferredTarget} /> : <SquareArrowOutUpRight />}
        </TooltipTrigger>
        <TooltipContent side="bottom">{title}</TooltipContent>
      </Tooltip>
      <DropdownMenu>
        <DropdownMenuTrigger
          render={
            <Button
              variant="ghost"
              size="icon-xs"
              aria-label="Choose external editor"
              disabled={!availableTargets}
              className="w-4.5 text-muted-foreground"
            />
          }
        >
          <ChevronDown className="size-3" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          {availableTargets?.length === 0 && <DropdownMenuItem disabled>No installed editors found</DropdownMenuItem>}
          {availableTargets?.map((target) => (
            <DropdownMenuItem key={target} onClick={() => void open(target)}>
              <ExternalEditorIcon target={target} />
              {labelOf(target)}
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
    </span>
  );
}
