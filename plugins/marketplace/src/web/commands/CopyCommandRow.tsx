/*
 * Lists commands, each with a button that copies it and says so for two seconds. Each row keeps
 * its own count of copies, which a timer sets back to zero.
 */
import { TipButton } from '@vorn/ui';
import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useCopyText } from '../queries/windowHooks';

const COPIED_MS = 2000;

/**
 * The command is the key, so the list should hold no repeats.
 */
export const InstallCommandList = ({ commands }: { commands: readonly string[] }) =>
  commands.length > 0 && (
    <ul className="grid gap-1">
      {commands.map((command) => (
        <li key={command}>
          <CopyCommandRow command={command} />
        </li>
      ))}
    </ul>
  );

function CopyCommandRow({ command }: { command: string }) {
  const copyText = useCopyText();
  // A count and not a flag, so that a second copy within the two seconds is a change too. Going
  // from 1 to 2 runs the effect again, which clears the old timer and starts a full two seconds. A
  // flag would stay true and let the first timer end it early.
  const [copies, setCopies] = useState(0);
  useEffect(() => {
    if (copies === 0) return undefined;
    const timer = setTimeout(() => setCopies(0), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copies]);
  // What could not be copied is not called copied.
  const copy = () =>
    copyText(command).then(
      () => setCopies((count) => count + 1),
      () => {},
    );
  return (
    <div className="flex items-start gap-1 rounded-md bg-background py-1 pr-1 pl-2.5 text-foreground">
      <code className="min-w-0 flex-1 self-center font-mono text-xs break-all">{command}</code>
      <TipButton
        aria-label={copies > 0 ? 'Copied' : `Copy ${command}`}
        tip={copies > 0 ? 'Copied' : 'Copy command'}
        onClick={() => void copy()}
        data-qa-id="marketplace-copy-command"
      >
        {copies > 0 ? <Check /> : <Copy />}
      </TipButton>
    </div>
  );
}
