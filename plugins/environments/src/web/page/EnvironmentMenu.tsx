/*
 * Draws a dropdown with an entry for cloning and one for deleting, behind a trigger element that
 * the caller supplies. The entries only call back, and the callers answer by opening a dialog.
 */
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@vorn/ui';
import { Copy, Ellipsis, Trash2 } from 'lucide-react';
import type { ReactElement } from 'react';

interface EnvironmentMenuProps {
  /** Opens the menu. */
  button: ReactElement;
  /**
   * Gets no environment, so the caller's closure has to know which one is meant.
   */
  onClone: () => void;
  onDelete: () => void;
}

/** What can be done with an environment that has a name. */
export const EnvironmentMenu = ({ button, onClone, onDelete }: EnvironmentMenuProps) => (
  <DropdownMenu>
    <DropdownMenuTrigger render={button}>
      <Ellipsis />
    </DropdownMenuTrigger>
    <DropdownMenuContent align="end">
      <DropdownMenuItem onClick={onClone} data-qa-id="environments-row-clone">
        <Copy />
        Clone
      </DropdownMenuItem>
      <DropdownMenuSeparator />
      <DropdownMenuItem variant="destructive" onClick={onDelete} data-qa-id="environments-row-delete">
        <Trash2 />
        Delete
      </DropdownMenuItem>
    </DropdownMenuContent>
  </DropdownMenu>
);
