import { Button, focusFirstControl, mergeClasses } from '@vorn/ui';
import { RotateCcw } from 'lucide-react';

interface ResetButtonProps {
  label: string;
  /** Without anything to reset, the button keeps its place, so that nothing moves under the pointer. */
  isNeeded: boolean;
  className?: string;
  onReset: () => void;
}

/** Brings a setting back to its default. Then it vanishes, so it hands the keyboard to the setting's control. */
export const ResetButton = ({ label, isNeeded, className, onReset }: ResetButtonProps) => (
  <Button
    variant="ghost"
    size="icon-xs"
    aria-label={label}
    onClick={({ currentTarget }) => {
      focusFirstControl(currentTarget.closest('[data-setting]'));
      onReset();
    }}
    className={mergeClasses('text-muted-foreground hover:text-foreground', !isNeeded && 'invisible', className)}
  >
    <RotateCcw />
  </Button>
);
