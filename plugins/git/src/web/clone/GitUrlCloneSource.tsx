/*
 * Turns a typed address into a clone request and a suggested folder name. The component keeps the
 * address and whether its field was left, checks the address with isCloneUrl on each render, and
 * hands the result to NewFolderForm. The create and cancel callbacks that useCloneWorkspace builds
 * are spread into the same form, so submitting there starts the clone.
 */
import { useDomainObject } from '@vorn/kernel/react';
import type { WorkspaceSourceProps } from '@vorn/plugin-work-sessions/contracts';
import { Field, FieldDescription, FieldError, FormLabel, Input } from '@vorn/ui';
import { useId, useState } from 'react';
import { cloneObject, isCloneUrl } from '../../contracts';
import { useCloneWorkspace } from './useCloneWorkspace';

/** The last part of the address, without `.git`. */
export function suggestWorkspaceName(address: string): string {
  if (!isCloneUrl(address)) return '';
  const path = address.trim().replace(/[/\\]+$/, '');
  // The colon also separates, for SSH addresses without a slash after the host:
  // "git@host:repo.git" gives "repo.git", then "repo".
  return (path.split(/[/:]/).at(-1) ?? '').replace(/\.git$/i, '');
}

/** Begins a workspace with a clone from any server. */
export function GitUrlCloneSource({ NewFolderForm }: WorkspaceSourceProps) {
  const id = useId();
  const clone = useCloneWorkspace(useDomainObject(cloneObject));
  const [url, setUrl] = useState('');
  const [wasLeft, setLeft] = useState(false);
  const isValid = isCloneUrl(url);
  // An address that is still being typed isn't marked wrong, and neither is an empty field that
  // was left.
  const isWrong = wasLeft && url.trim() !== '' && !isValid;
  return (
    <NewFolderForm
      description="Clone any Git repository with your own credentials."
      leadingField={
        <Field>
          <FormLabel htmlFor={id}>Repository URL</FormLabel>
          <Input
            id={id}
            autoFocus
            spellCheck={false}
            placeholder="https://github.com/owner/repo.git"
            value={url}
            aria-invalid={isWrong || undefined}
            onChange={(event) => setUrl(event.target.value)}
            onBlur={() => setLeft(true)}
          />
          {isWrong ? (
            <FieldError>Enter an HTTPS or SSH URL, e.g. git@github.com:owner/repo.git.</FieldError>
          ) : (
            <FieldDescription>HTTPS or SSH. Cloned with your own Git credentials.</FieldDescription>
          )}
        </Field>
      }
      suggestedName={suggestWorkspaceName(url)}
      ready={isValid}
      pendingLabel="Cloning…"
      errorTitle="Couldn't clone the repository"
      {...clone({ kind: 'url', url: url.trim() })}
    />
  );
}
