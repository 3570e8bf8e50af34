import { QuestionDialog } from '@vorn/ui';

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
