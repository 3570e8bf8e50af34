/*
 * A combobox button that takes its open state and arrow-key handler from the context and therefore
 * throws outside `WorkspacePickerRoot`. The attributes after the spread win over props of the same
 * name.
 */
import { PopoverTrigger } from '@vorn/ui';
import type { ReactElement, ReactNode } from 'react';
import { useWorkspacePicker } from './useWorkspacePicker';

interface WorkspacePickerTriggerProps {
  render: ReactElement;
  'aria-label'?: string;
  children: ReactNode;
}

/** The button that opens a picker. What it says comes from `useWorkspacePicker`. */
export function WorkspacePickerTrigger({
  'aria-label': label = 'Select workspace',
  ...props
}: WorkspacePickerTriggerProps) {
  const { open, onTriggerKeyDown } = useWorkspacePicker();
  return (
    <PopoverTrigger {...props} role="combobox" aria-label={label} aria-expanded={open} onKeyDown={onTriggerKeyDown} />
  );
}
