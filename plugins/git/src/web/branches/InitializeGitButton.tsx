/*
 * A button that runs the repository initialization for one folder and passes the caller's callback
 * along with it. While that is pending the button is disabled and shows a spinner, so a second
 * click cannot start it again.
 */
import { Button, Spinner } from '@vorn/ui';
import { GitBranchPlus } from 'lucide-react';
import { useInitRepository } from '../useInitRepository';

interface InitializeGitButtonProps {
  directory: string;
  qaId: string;
  className?: string;
  disabled?: boolean;
  onInitialized?: () => void;
}

export function InitializeGitButton({
  directory,
  qaId,
  className,
  disabled = false,
  onInitialized,
}: InitializeGitButtonProps) {
  const { isPending, init } = useInitRepository();
  return (
    <Button
      variant="ghost"
      size="sm"
      data-qa-id={qaId}
      disabled={disabled || isPending}
      onClick={() => void init(directory, onInitialized)}
      className={className}
    >
      {isPending ? <Spinner className="size-3.5" /> : <GitBranchPlus />}
      Initialize Git
    </Button>
  );
}
