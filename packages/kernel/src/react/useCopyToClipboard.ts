import { useEffect, useState } from 'react';
import { kernelClipboardObject } from '../builtin/operatingSystem';
import { useDomainObject } from './domainObjectHooks';

const CONFIRMED_MS = 3000;

/** Copies a text, and says for a moment that it did. */
export function useCopyToClipboard(): { isCopied: boolean; copyToClipboard: (text: string) => void } {
  const clipboard = useDomainObject(kernelClipboardObject);
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return undefined;
    const timer = setTimeout(() => setCopied(false), CONFIRMED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);
  const copyToClipboard = (text: string) => {
    if (text === '' || isCopied) return;
    const written = clipboard ? clipboard.methods.writeText({ text }) : navigator.clipboard.writeText(text);
    // What could not be copied is not called copied.
    written.then(
      () => setCopied(true),
      () => {},
    );
  };
  return { isCopied, copyToClipboard };
}
