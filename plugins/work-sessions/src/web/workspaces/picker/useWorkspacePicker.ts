import type { Workspace } from '@vorn/plugin-work-sessions/contracts';
import { createContext, type KeyboardEvent, useContext } from 'react';

/** What a picker shares with its trigger. */
interface WorkspacePickerState {
  open: boolean;
  onTriggerKeyDown(event: KeyboardEvent): void;
  /** The chosen workspace, if it is one. */
  active: Workspace | undefined;
  isUnscoped: boolean;
  triggerLabel: string;
}

export const WorkspacePickerContext = createContext<WorkspacePickerState | undefined>(undefined);

export function useWorkspacePicker(): WorkspacePickerState {
  const state = useContext(WorkspacePickerContext);
  if (!state) throw new Error('WorkspacePicker components must be used within WorkspacePickerRoot.');
  return state;
}
