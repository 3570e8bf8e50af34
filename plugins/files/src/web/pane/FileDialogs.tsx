import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  type ButtonVariants,
} from '@vorn/ui';

interface QuestionProps {
  title: string;
  description: string;
  onCancel: () => void;
  answers: { label: string; variant?: ButtonVariants['variant']; run: () => unknown }[];
}

const Question = ({ title, description, onCancel, answers }: QuestionProps) => (
  <AlertDialog open onOpenChange={(isOpen) => !isOpen && onCancel()}>
    <AlertDialogContent>
      <AlertDialogHeader>
        <AlertDialogTitle>{title}</AlertDialogTitle>
        <AlertDialogDescription>{description}</AlertDialogDescription>
      </AlertDialogHeader>
      <AlertDialogFooter>
        <AlertDialogCancel>Cancel</AlertDialogCancel>
        {answers.map(({ label, variant = 'default', run }) => (
          <AlertDialogAction key={label} variant={variant} onClick={() => void run()}>
            {label}
          </AlertDialogAction>
        ))}
      </AlertDialogFooter>
    </AlertDialogContent>
  </AlertDialog>
);

export const SaveChangesDialog = (props: { onCancel: () => void; onDiscard: () => void; onSave: () => unknown }) => (
  <Question
    title="Save changes?"
    description="The current file has unsaved changes."
    onCancel={props.onCancel}
    answers={[
      { label: 'Discard', variant: 'destructive', run: props.onDiscard },
      { label: 'Save', run: props.onSave },
    ]}
  />
);

export const ChangedOnDiskDialog = (props: {
  onCancel: () => void;
  onReload: () => void;
  onOverwrite: () => unknown;
}) => (
  <Question
    title="File changed on disk"
    description="Reload the disk version or overwrite it with your changes."
    onCancel={props.onCancel}
    answers={[
      { label: 'Reload', variant: 'outline', run: props.onReload },
      { label: 'Overwrite', variant: 'destructive', run: props.onOverwrite },
    ]}
  />
);
