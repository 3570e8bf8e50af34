/*
 * Turns the input of an overlay into one of the dialogs about workspaces. The input is parsed into
 * a request, which the manager can replace to lead on to another dialog. Input that does not
 * parse, or a workspace that cannot be found, closes the overlay.
 */
import type { OverlayProps } from '@vorn/plugin-shell/contracts';
import { useEffect, useState } from 'react';
import { z } from 'zod';
import { useWorkspaceContext } from '../useWorkspaceContext';
import { CreateWorkspaceDialog } from './CreateWorkspaceDialog';
import { DeleteWorkspaceDialog } from './DeleteWorkspaceDialog';
import { EditWorkspaceDialog } from './EditWorkspaceDialog';
import { WorkspaceManager } from './WorkspaceManager';

/** Which of the dialogs about workspaces is asked for. */
const WorkspaceDialogRequest = z.discriminatedUnion('mode', [
  z.object({ mode: z.enum(['create', 'manage']) }),
  z.object({ mode: z.enum(['edit', 'delete']), workspaceId: z.string() }),
]);
export type WorkspaceDialogRequest = z.infer<typeof WorkspaceDialogRequest>;

/** All dialogs about workspaces. It closes when the workspace it speaks of is gone. */
export function WorkspaceDialogs({ close, input }: OverlayProps) {
  const [asked, setAsked] = useState({ input, request: WorkspaceDialogRequest.safeParse(input).data });
  // Set during render, so React starts over before a dialog for the old input appears. Inputs are
  // compared by identity: a new object, even an equal one, also discards what the manager asked
  // for.
  if (asked.input !== input) setAsked({ input, request: WorkspaceDialogRequest.safeParse(input).data });
  const { workspaces } = useWorkspaceContext();
  const { request } = asked;
  const workspace =
    request && 'workspaceId' in request ? workspaces.find(({ id }) => id === request.workspaceId) : undefined;
  const isNothing = !request || ('workspaceId' in request && !workspace);
  // Closing changes state outside this component, so it has to wait until after the render.
  useEffect(() => {
    if (isNothing) close();
  }, [isNothing, close]);

  if (request?.mode === 'create') return <CreateWorkspaceDialog onClose={close} />;
  if (request?.mode === 'manage') {
    // Keeps the same `input`, or the check above would undo the change at once.
    return <WorkspaceManager onClose={close} onDialogChange={(next) => setAsked({ input, request: next })} />;
  }
  if (!workspace) return null;
  return request?.mode === 'edit' ? (
    <EditWorkspaceDialog workspace={workspace} onClose={close} />
  ) : (
    <DeleteWorkspaceDialog workspace={workspace} onClose={close} />
  );
}
