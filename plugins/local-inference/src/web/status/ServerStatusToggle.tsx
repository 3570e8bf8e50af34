/*
 * Draws a server status as a coloured dot, a word and a switch, all from a presentation that the
 * caller supplies. It keeps no state: flipping the switch only calls onCheckedChange, and its
 * position follows the next presentation.
 */
import { mergeClasses, SkeletonText, Switch } from '@vorn/ui';
import type { StatusPresentation, StatusTone } from './describeServerStatus';

/**
 * Typed as a full record, so a new tone does not compile until it has a class here.
 */
const toneClasses: Record<StatusTone, string> = {
  neutral: 'bg-muted-foreground/50',
  warning: 'bg-warning',
  success: 'bg-success',
  destructive: 'bg-destructive',
};

interface ServerStatusToggleProps {
  presentation: StatusPresentation;
  /**
   * Replaces only the word with a skeleton; the dot and the switch still follow the presentation.
   */
  labelPending: boolean;
  disabled: boolean;
  onCheckedChange: (isOn: boolean) => void;
}

/** What the server does, and its switch. The word has room reserved, so that nothing moves when it changes. */
export const ServerStatusToggle = ({
  presentation: { label, tone, pulses, checked },
  labelPending,
  disabled,
  onCheckedChange,
}: ServerStatusToggleProps) => (
  <div className="flex items-center gap-2">
    <span role="status" className="flex min-w-36 items-center justify-end gap-1.75 whitespace-nowrap">
      <i
        aria-hidden
        className={mergeClasses('size-1.75 flex-none rounded-full', toneClasses[tone], pulses && 'animate-pulse')}
      />
      {labelPending ? <SkeletonText className="w-14" /> : label}
    </span>
    <Switch aria-label="Model server" checked={checked} disabled={disabled} onCheckedChange={onCheckedChange} />
  </div>
);
