/*
 * Two dialogs that come before a checkout: one collects the name and start point of a new branch,
 * the other asks before a worktree in use changes its branch. Neither keeps an open state or talks
 * to git itself. The caller shows them by rendering them, gets the answer through callbacks, and
 * hands progress and failure of a creation back in as props.
 */
import {
  Button,
  Dialog,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  Field,
  FieldError,
  FieldLabel,
  Input,
  QuestionDialog,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '@vorn/ui';
import { type FormEvent, useId, useState } from 'react';
import { isValidBranchName, sanitizeBranchName } from './branchNames';

interface CreateBranchDialogProps {
  initialName: string;
  isCreating: boolean;
  /**
   * Why the last attempt failed, or null. It is shown under the field and does not block another
   * submit.
   */
  error: string | null;
  defaultBranch: string | undefined;
  currentBranch: string | undefined;
  onClearError: () => void;
  onCancel: () => void;
  /** Without a start point the branch begins at what is checked out. */
  onCreate: (name: string, startPoint?: string) => void;
}

export function CreateBranchDialog({
  initialName,
  isCreating,
  error,
  defaultBranch,
  currentBranch,
  onClearError,
  onCancel,
  onCreate,
}: CreateBranchDialogProps) {
  const id = useId();
  // State is seeded once, on mount, so a later initialName has no effect. The seed goes through
  // the same filter as typed text: "my feature" starts out as "my-feature".
  const [text, setText] = useState(() => sanitizeBranchName(initialName));
  // With either branch unknown, or both the same, there is nothing to choose between. The select
  // is then left out and no start point is sent.
  const canChoose = defaultBranch !== undefined && currentBranch !== undefined && defaultBranch !== currentBranch;
  const [base, setBase] = useState(defaultBranch);
  // A dash at the end must stay in the field, or nobody could type past "my-" to reach
  // "my-feature". It is cut from the name that is checked and sent instead: "fix-" is created as
  // "fix".
  const name = text.replace(/^-+|-+$/g, '');
  // Checked after the trim, because the trim can bring out a bad ending: "a/-" becomes "a/", which
  // is refused.
  const canCreate = isValidBranchName(name) && !isCreating;
  const submit = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load a page.
    event.preventDefault();
    // Only the default branch is named as a start point. With "dev" checked out and "main" as
    // default, picking "main" sends "main", while picking "dev" sends undefined, since the new
    // branch begins there anyway.
    if (canCreate) onCreate(name, canChoose && base === defaultBranch ? defaultBranch : undefined);
  };
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && onCancel()}>
      <DialogContent showCloseButton={false}>
        <form onSubmit={submit} className="contents">
          <DialogHeader>
            <DialogTitle>Create branch</DialogTitle>
          </DialogHeader>
          <Field>
            <FieldLabel htmlFor={id}>Name</FieldLabel>
            <Input
              id={id}
              autoFocus
              placeholder="Branch name"
              spellCheck={false}
              value={text}
              aria-invalid={error !== null || undefined}
              onChange={(event) => {
                // The error spoke of the name as it was submitted, so an edit withdraws it.
                setText(sanitizeBranchName(event.target.value));
                onClearError();
              }}
            />
            {error !== null && <FieldError>{error}</FieldError>}
          </Field>
          {canChoose ? (
            <Field>
              <FieldLabel htmlFor={`${id}-base`}>Create branch based on…</FieldLabel>
              <Select value={base} onValueChange={(next) => setBase(String(next))}>
                <SelectTrigger id={`${id}-base`}>
                  <SelectValue />
                </SelectTrigger>
                <SelectContent>
                  {[defaultBranch, currentBranch].map((branch) => (
                    <SelectItem key={branch} value={branch}>
                      {branch}
                    </SelectItem>
                  ))}
                </SelectContent>
              </Select>
            </Field>
          ) : (
            currentBranch !== undefined && (
              <p className="text-sm text-muted-foreground">
                Your new branch will be based on your currently checked out branch ({currentBranch}).
              </p>
            )
          )}
          <DialogFooter>
            <Button variant="outline" onClick={onCancel}>
              Cancel
            </Button>
            <Button type="submit" disabled={!canCreate}>
              Create branch
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}

interface SwitchBranchConfirmDialogProps {
  worktree: string;
  branch: string;
  /** Of work sessions in the worktree. */
  count: number;
  onCancel: () => void;
  onConfirm: () => void;
}

export const SwitchBranchConfirmDialog = ({
  worktree,
  branch,
  count,
  onCancel,
  onConfirm,
}: SwitchBranchConfirmDialogProps) => (
  <QuestionDialog
    title="Switch branch in this worktree?"
    description={
      <>
        <b className="font-medium text-foreground">{worktree}</b> is used by {count} session{count === 1 ? '' : 's'}.
        Switching to <b className="font-medium text-foreground">{branch}</b> changes the branch under them.
      </>
    }
    onClose={onCancel}
    answers={[{ label: 'Switch anyway', run: onConfirm }]}
  />
);
