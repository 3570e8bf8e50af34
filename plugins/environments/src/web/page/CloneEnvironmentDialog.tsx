/*
 * Shows a form that asks for a new name and clones an environment under it. Submitting goes
 * through the name check, then the guard for a source without a name, then the mutation, and the
 * first of them to fail leaves the dialog open with its message. A name problem shows at the field
 * and any other error below it. Success closes the dialog through the frame.
 */
import {
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  type DialogFrame,
  DialogHeader,
  dialogRoot,
  DialogTitle,
  Field,
  FieldError,
  FieldLabel,
  Input,
  Spinner,
} from '@vorn/ui';
import { type SubmitEvent, useId, useState } from 'react';
import type { CondaEnvironment } from '../../contracts';
import { useCondaMutation } from '../data/conda';
import { environmentLabel, environmentTarget, validateEnvironmentName } from '../data/environmentNames';
import { readCondaError } from '../errors/readCondaError';

interface EnvironmentDialogProps {
  environment: CondaEnvironment;
  frame: DialogFrame;
}

export function CloneEnvironmentDialog({ environment, frame }: EnvironmentDialogProps) {
  const label = environmentLabel(environment);
  const id = useId();
  // The label counts for the first render only, so later renders do not overwrite what was typed.
  // A label of `data` starts the field as `data-copy`.
  const [name, setName] = useState(`${label}-copy`);
  const [nameError, setNameError] = useState<string>();
  const [error, setError] = useState<string>();
  const clone = useCondaMutation('cloneEnvironment', ['listEnvironments']);

  async function submit(event: SubmitEvent): Promise<void> {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    const problem = validateEnvironmentName(name);
    // Set even when there is no problem, which removes the message of an earlier try.
    setNameError(problem);
    if (problem !== undefined) return;
    // The source needs a name here, so an environment known only by its folder stops before the
    // call.
    if (environment.name === '') {
      setError('Cannot clone a prefix-only environment by name.');
      return;
    }
    setError(undefined);
    const source = environmentTarget(environment);
    try {
      // Awaited so that the dialog closes only after success. A rejection skips the close and
      // keeps the typed name for another try.
      await clone.mutateAsync({ sourceName: source.name, sourcePrefix: source.prefix, name: name.trim() });
      frame.onClose();
    } catch (failure) {
      setError(readCondaError(failure, 'Could not clone environment.').message);
    }
  }

  return (
    <Dialog {...dialogRoot(frame)}>
      <DialogContent data-qa-id="environments-clone-dialog" className="sm:max-w-md">
        <form onSubmit={(event) => void submit(event)} className="grid gap-4">
          <DialogHeader>
            <DialogTitle>Clone {label}</DialogTitle>
            <DialogDescription>Create a new environment with the same packages as {label}.</DialogDescription>
          </DialogHeader>
          <Field>
            <FieldLabel htmlFor={id}>New name</FieldLabel>
            <Input
              id={id}
              autoFocus
              value={name}
              onChange={({ target }) => setName(target.value)}
              aria-invalid={nameError !== undefined}
              data-qa-id="environments-clone-name"
            />
            {nameError && <FieldError>{nameError}</FieldError>}
          </Field>
          {error && <FieldError>{error}</FieldError>}
          <DialogFooter>
            <Button variant="outline" disabled={clone.isPending} onClick={frame.onClose}>
              Cancel
            </Button>
            <Button type="submit" disabled={clone.isPending} data-qa-id="environments-clone-submit">
              {clone.isPending && <Spinner data-icon="inline-start" />}
              {clone.isPending ? 'Cloning…' : 'Clone'}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
