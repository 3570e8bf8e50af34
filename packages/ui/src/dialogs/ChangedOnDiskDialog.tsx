import { QuestionDialog } from './QuestionDialog';

/** Somebody else wrote the file that is being saved: the person says which version stays. */
export const ChangedOnDiskDialog = (props: {
  onCancel: () => void;
  onReload: () => void;
  onOverwrite: () => unknown;
}) => (
  <QuestionDialog
    title="File changed on disk"
    description="Reload the disk version or overwrite it with your changes."
    isUnexpected
    onClose={props.onCancel}
    answers={[
      { label: 'Reload', variant: 'outline', run: props.onReload },
      { label: 'Overwrite', variant: 'destructive', run: props.onOverwrite },
    ]}
  />
);
