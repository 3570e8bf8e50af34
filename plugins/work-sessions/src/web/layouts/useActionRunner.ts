/*
 * Gives a component a pending flag, an error text and a function that starts an action. Each
 * accepted run clears the old error first, and the flag falls again after success and failure
 * alike.
 */
import { messageOf } from '@vorn/kernel';
import { useRef, useState } from 'react';

export interface ActionRunner {
  isPending: boolean;
  error: string | undefined;
  setError: (error: string | undefined) => void;
  run: (action: () => Promise<unknown>, onSuccess?: () => void) => void;
}

/** Runs one action at a time, and keeps what went wrong with the last one. */
export function useActionRunner(): ActionRunner {
  const [isPending, setPending] = useState(false);
  const [error, setError] = useState<string>();
  const isBusy = useRef(false);
  const run: ActionRunner['run'] = (action, onSuccess) => {
    // The ref changes at once, while isPending keeps its old value until the next render, so a
    // second click before that render is dropped here.
    if (isBusy.current) return;
    isBusy.current = true;
    setPending(true);
    setError(undefined);
    action()
      .then(onSuccess)
      .catch((reason: unknown) => setError(messageOf(reason, 'The layout action failed.')))
      .finally(() => {
        isBusy.current = false;
        setPending(false);
      });
  };
  return { isPending, error, setError, run };
}
