import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './AlertDialog';
import type { ButtonVariants } from '../button/Button';

interface QuestionDialogProps {
  title: string;
  description: string;
  onCancel: () => void;
  answers: { label: string; variant?: ButtonVariants['variant']; run: () => unknown }[];
}

/** A question with a few answers. Its owner takes it away. */
export const QuestionDialog = ({ title, description, onCancel, answers }: QuestionDialogProps) => (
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
