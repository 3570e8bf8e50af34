/*
 * Shows the token of a newly paired app together with the setup text for a chosen client. The
 * pairing comes in complete; picking another client only changes `kind`, and externalClientSetup
 * builds the description and code again during render. Token and setup code each have a copy
 * button. Closing takes two steps: the dialog is first set to not open, and onClosed is called
 * once that change is complete, so the parent can unmount it then.
 */
import type { PairedApp } from '@vorn/plugin-core/contracts';
import {
  Button,
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  Field,
  FieldLabel,
  LabelledSelect,
} from '@vorn/ui';
import { useId, useState } from 'react';
import { CopyTextButton } from './CopyTextButton';
import { type ExternalClientKind, externalClientLabels, externalClientSetup } from './externalClientSetup';

export interface Pairing {
  app: PairedApp;
  /**
   * The bare token, without the `Bearer ` prefix, which externalClientSetup adds.
   */
  token: string;
  url: string;
}

/** Shows a new app's token, the only time that anybody sees it. */
export function ExternalClientTokenDialog({ pairing, onClosed }: { pairing: Pairing; onClosed: () => void }) {
  const id = useId();
  const [isOpen, setOpen] = useState(true);
  // Starts with the settings that suit any MCP client, so there is something to copy before a
  // choice is made.
  const [kind, setKind] = useState<ExternalClientKind>('generic');
  const { app, token, url } = pairing;
  // The code contains the full token, so the block below shows it as well, while the line above
  // may cut it short on screen.
  const setup = externalClientSetup(kind, url, token);
  // The corner button is left out too, which makes Done the button that closes the dialog.
  // onOpenChangeComplete reports opening as well as closing, hence the test for `!open` before
  // onClosed.
  return (
    <Dialog
      open={isOpen}
      // A press beside it would lose the token for good.
      disablePointerDismissal
      onOpenChange={setOpen}
      onOpenChangeComplete={(open) => !open && onClosed()}
    >
      <DialogContent showCloseButton={false} className="sm:max-w-lg">
        <DialogHeader className="min-w-0 gap-1">
          <DialogTitle className="truncate">Connect {app.name}</DialogTitle>
          <DialogDescription>
            Copy the token now. Vorn Zudovuz only keeps a fingerprint of it, so it cannot be shown again.
          </DialogDescription>
        </DialogHeader>
        <div className="on-tint flex min-w-0 items-center gap-3 rounded-lg bg-state-selected py-2.5 pr-2.5 pl-4">
          <code className="min-w-0 flex-1 truncate font-mono text-xs">{token}</code>
          <CopyTextButton text={token} label="Copy token" />
        </div>
        <Field>
          <FieldLabel htmlFor={id}>Set up in</FieldLabel>
          <LabelledSelect
            id={id}
            className="w-full"
            labels={externalClientLabels}
            value={kind}
            onValueChange={setKind}
          />
        </Field>
        <div className="grid min-w-0 gap-2">
          <div className="flex items-start justify-between gap-3">
            <p title={setup.description} className="line-clamp-2 leading-snug text-muted-foreground">
              {setup.description}
            </p>
            <CopyTextButton text={setup.code} label={`Copy ${setup.label} configuration`} />
          </div>
          <pre className="max-h-52 overflow-y-auto rounded-lg border bg-state-hover px-3 py-2.5 font-mono text-xs wrap-anywhere whitespace-pre-wrap select-text">
            {setup.code}
          </pre>
        </div>
        <DialogFooter>
          <DialogClose render={<Button />}>Done</DialogClose>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
