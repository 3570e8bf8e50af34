/*
 * Asks before an item is removed from one place, runs the removal, and shows a second dialog if a
 * file was kept. The result decides which way it goes: without a path the frame is closed, with
 * one the component stays and draws the other dialog from the mutation's data. Both dialogs use
 * the same frame, and after a removal both send the focus to the list.
 */
import { kernelOsObject } from '@vorn/kernel';
import { useDomainObject, useSdk, useTrackEvent } from '@vorn/kernel/react';
import { runAction } from '@vorn/plugin-shell/contracts';
import { type DialogFrame, FieldError, QuestionDialog, revealActionTitle } from '@vorn/ui';
import type { RefObject } from 'react';
import { type InstalledItem, MARKETPLACE_TELEMETRY_EVENTS, type MarketplaceResult } from '../../contracts';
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

/** Asks, and stays until the item is gone. What the person had written into it is kept, and they read where. */
export function RemoveItemDialog({ removal, frame, list }: RemoveItemDialogProps) {
  const { item, installation } = removal;
  const { type, id, name } = item;
  const { scope, workspaceId } = installation;
  const track = useTrackEvent();
  const { mutate, isPending, isSuccess, error, data } = useRemoval();
  const sdk = useSdk();
  const system = useDomainObject(kernelOsObject);
  // Telemetry is sent either way. The frame closes only if nothing was kept, because closing it
  // would take away the path before anybody could read it.
  const onRemoved = ({ path }: MarketplaceResult) => {
    track(MARKETPLACE_TELEMETRY_EVENTS.itemRemoved, telemetryItemData(item, scope));
    if (path === undefined) frame.onClose();
  };
  // Works because the panel gives the list a tabIndex of -1. The question uses this only after a
  // success; after a cancel the button that opened it is still there.
  const focusList = () => {
    list.current?.focus({ preventScroll: true });
    return false;
  };
  // Stays undefined before the removal, after a failed one, and when no file was kept.
  const kept = data?.path;
  if (kept !== undefined) {
    const show = () =>
      runAction(sdk, 'Could not show the file', () => system?.methods.showItemInFolder({ path: kept }));
    return (
      <QuestionDialog
        {...frame}
        // A dialog of its own has the keyboard, and is read out.
        key="kept"
        title={`${name} was removed`}
        description="The text that you wrote or changed is kept in this file:"
        answers={[{ label: revealActionTitle(), variant: 'outline', run: show }]}
        cancel={{ label: 'Close' }}
        finalFocus={focusList}
        data-qa-id="marketplace-kept-dialog"
      >
        <p className="font-mono text-xs break-all select-text">{kept}</p>
      </QuestionDialog>
    );
  }
  // A failed removal does not close the question, and its message appears inside.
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
          // Scope and workspace go along with the item's reference, so the request names this one
          // place and not the item everywhere.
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
