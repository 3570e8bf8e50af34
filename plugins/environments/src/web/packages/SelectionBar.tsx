/*
 * Shows how many packages are selected and offers to update, remove or clear them. It holds no
 * state: the count and the handlers come from the caller, and canUpdate disables Update alone.
 */
import { Button } from '@vorn/ui';

interface SelectionBarProps {
  /**
   * Shown in a polite live region, so screen readers announce a change without interrupting.
   */
  count: number;
  canUpdate: boolean;
  onUpdate: () => void;
  onRemove: () => void;
  onClear: () => void;
}

/** What can be done with the packages that are chosen. */
export const SelectionBar = ({ count, canUpdate, onUpdate, onRemove, onClear }: SelectionBarProps) => (
  <div data-qa-id="environments-conda-detail-bulk-bar" className="flex h-control-sm items-center gap-2">
    <span aria-live="polite" className="mr-auto font-medium">
      {count} selected
    </span>
    <Button
      variant="outline"
      size="sm"
      disabled={!canUpdate}
      onClick={onUpdate}
      data-qa-id="environments-conda-detail-bulk-update"
    >
      Update
    </Button>
    <Button variant="destructive" size="sm" onClick={onRemove} data-qa-id="environments-conda-detail-bulk-remove">
      Remove
    </Button>
    <Button variant="ghost" size="sm" onClick={onClear}>
      Clear
    </Button>
  </div>
);
