/*
 * Shows the address and the key of the server in fields that can be read and copied but not
 * edited. The connection and the copy callback come from the parent and go both to the fields and
 * to the request examples. Without a connection the fields stay in place and say so, with their
 * buttons disabled.
 */
import { InputGroup, InputGroupAddon, InputGroupButton, InputGroupInput } from '@vorn/ui';
import { Copy, Eye, EyeOff } from 'lucide-react';
import { useId, useState } from 'react';
import type { ServerConnection } from '../../contracts';
import { RequestInfoPopover } from './RequestInfoPopover';

interface ConnectionFieldProps {
  label: string;
  /**
   * Undefined means that there is nothing to copy, which differs from an empty string: that would
   * be shown and could be copied.
   */
  value: string | undefined;
  isSecret?: boolean;
  onCopy: (text: string) => void;
}

function ConnectionField({ label, value, isSecret = false, onCopy }: ConnectionFieldProps) {
  const id = useId();
  // Each field has its own, so a secret starts hidden whenever the field is mounted.
  const [isRevealed, setRevealed] = useState(false);
  // Used in the names of the buttons: 'API Key' gives 'Copy api key'.
  const name = label.toLowerCase();
  // A missing value is not masked, or the word 'Unavailable' would appear as dots.
  const isHidden = isSecret && !isRevealed && value !== undefined;
  return (
    <div className="grid min-w-0 gap-1.5">
      <label htmlFor={id} className="text-muted-foreground">
        {label}
      </label>
      <InputGroup size="sm">
        <InputGroupInput
          id={id}
          readOnly
          autoComplete="off"
          spellCheck={false}
          type={isHidden ? 'password' : 'text'}
          value={value ?? 'Unavailable'}
        />
        <InputGroupAddon align="inline-end" className="gap-0">
          {isSecret && (
            <InputGroupButton
              size="icon-xs"
              aria-label={`${isRevealed ? 'Hide' : 'Show'} ${name}`}
              aria-pressed={isRevealed}
              disabled={value === undefined}
              onClick={() => setRevealed(!isRevealed)}
            >
              {isRevealed ? <EyeOff /> : <Eye />}
            </InputGroupButton>
          )}
          <InputGroupButton
            size="icon-xs"
            aria-label={`Copy ${name}`}
            disabled={value === undefined}
            onClick={() => value !== undefined && onCopy(value)}
          >
            <Copy />
          </InputGroupButton>
        </InputGroupAddon>
      </InputGroup>
    </div>
  );
}

interface ServerConnectPanelProps {
  /** There while the server runs. */
  connection: ServerConnection | undefined;
  /** Stands in the examples. */
  modelId: string | undefined;
  /**
   * Gets the real value, also while the field shows it masked.
   */
  onCopy: (text: string) => void;
}

/** How other programs reach the server. */
export const ServerConnectPanel = ({ connection, modelId, onCopy }: ServerConnectPanelProps) => (
  <section aria-labelledby="connect" className="@container grid gap-1">
    <div className="flex h-control-sm items-center justify-between">
      <h2 id="connect" className="font-medium">
        Connect
      </h2>
      <RequestInfoPopover connection={connection} modelId={modelId} onCopy={onCopy} />
    </div>
    <div className="grid gap-4 @md:grid-cols-2">
      <ConnectionField label="Server Address" value={connection?.baseUrl} onCopy={onCopy} />
      <ConnectionField isSecret label="API Key" value={connection?.apiKey} onCopy={onCopy} />
    </div>
  </section>
);
