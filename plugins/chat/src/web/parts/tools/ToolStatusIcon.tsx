import { mergeClasses, Spinner } from '@vorn/ui';
import { Check, CircleX, TriangleAlert } from 'lucide-react';
import { isCancelledStatus } from '../activity/messageParts';

export function ToolStatusIcon({ status }: { status: { type: string; reason?: string } | undefined }) {
  switch (status?.type) {
    case 'running':
      return <Spinner className="size-3 flex-none" />;
    case 'requires-action':
      return <TriangleAlert aria-label="Waits for you" className="size-3 flex-none text-warning" />;
    case 'incomplete':
      return (
        <CircleX
          aria-label={isCancelledStatus(status) ? 'Stopped' : 'Failed'}
          className={mergeClasses('size-3 flex-none', !isCancelledStatus(status) && 'text-destructive')}
        />
      );
    default:
      return <Check aria-label="Done" className="size-3 flex-none" />;
  }
}
