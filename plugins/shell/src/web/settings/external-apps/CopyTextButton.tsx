import { kernelClipboardObject } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { Button } from '@vorn/ui';
import { Check, Copy } from 'lucide-react';
import { useState } from 'react';

/** Copies a text and says so from then on. Pages may not write the clipboard themselves. */
export function CopyTextButton({ text, label }: { text: string; label: string }) {
  const clipboard = useDomainObject(kernelClipboardObject);
  const [copied, setCopied] = useState<string>();
  const isCopied = copied === text;
  // What could not be copied is not called copied.
  const copy = () =>
    clipboard?.methods.writeText({ text }).then(
      () => setCopied(text),
      () => {},
    );
  return (
    <Button variant="outline" size="sm" aria-label={label} onClick={() => void copy()}>
      {isCopied ? <Check data-icon="inline-start" /> : <Copy data-icon="inline-start" />}
      {isCopied ? 'Copied' : 'Copy'}
    </Button>
  );
}
