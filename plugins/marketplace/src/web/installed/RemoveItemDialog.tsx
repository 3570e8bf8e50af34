import { useTrackEvent } from '@vorn/kernel/react';
import { type DialogFrame, FieldError, QuestionDialog } from '@vorn/ui';
import type { RefObject } from 'react';
import { type InstalledItem, MARKETPLACE_TELEMETRY_EVENTS } from '../../contracts';
import type { ShownItem } from '../model/items';
import { useRemoval } from '../queries/marketplaceQueries';
import { telemetryItemData } from '../queries/windowHooks';

export interface Removal {
  item: ShownItem;
  installation: InstalledItem;
}

interface RemoveItemDialogProps {
  removal: Removal;
  frame: DialogFrame;
  /** Gets the keyboard after a removal: the button that asked for it goes with the item. */
  list: RefObject<HTMLElement | null>;
}

/** Asks, and stays until the item is gone. */
export function RemoveItemDialog({ removal, frame, list }: RemoveItemDialogProps) {
  const { item, installation } = removal;
  const { type, id, name } = item;
  const { scope, workspaceId } = installation;
  const track = useTrackEvent();
  const { mutate, isPending, isSuccess, error } = useRemoval();
  const onRemoved = () => {
    track(MARKETPLACE_TELEMETRY_EVENTS.itemRemoved, telemetryItemData(item, scope));
    frame.onClose();
  };
  const focusList = () => {
    list.current?.focus({ preventScroll: true });
    return false;
  };
  return (
    <QuestionDialog
      {...frame}
      title={`Remove ${name}?`}
      description={
        scope === 'workspace'
          ? 'This removes the item from this workspace’s Vorn configuration.'
          : 'This removes the item from the shared configuration used by all Vorn clients.'
      }
      answers={[
        {
          label: 'Remove',
          variant: 'destructive',
          run: () => mutate({ item: { type, id }, scope, workspaceId }, { onSuccess: onRemoved }),
          pendingLabel: isPending && 'Removing…',
          'data-qa-id': 'marketplace-remove-submit',
        },
      ]}
      finalFocus={isSuccess ? focusList : undefined}
      data-qa-id="marketplace-remove-dialog"
    >
      {error && <FieldError>{error.message}</FieldError>}
    </QuestionDialog>
  );
}
