import { QuestionDialog } from '@vorn/ui';

/** The disk of a workspace leaves an empty folder. Who saves there finds the text nowhere once the disk is back. */
export const EmptyWorkspaceDialog = (props: { name: string; onCancel: () => void; onSave: () => unknown }) => (
  <QuestionDialog
    title="Workspace is empty"
    description={`${props.name} and all other files of its workspace are gone. If they are on another disk, connect it first.`}
    isUnexpected
    onClose={props.onCancel}
    answers={[{ label: 'Save anyway', run: props.onSave }]}
  />
);

export const SaveChangesDialog = (props: { onCancel: () => void; onDiscard: () => void; onSave: () => unknown }) => (
  <QuestionDialog
    title="Save changes?"
    description="The current file has unsaved changes."
    onClose={props.onCancel}
    answers={[
      { label: 'Discard', variant: 'destructive', run: props.onDiscard },
      { label: 'Save', run: props.onSave },
    ]}
  />
);
