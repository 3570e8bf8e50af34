/*
 * Lists the custom request headers and offers a line for adding one more. Rows and the half-typed
 * header both belong to the parent; this table only hands back new arrays and objects and never
 * changes those it was given. Adding goes through validation of the whole list, and only an
 * accepted entry becomes a row, after which the line is emptied and takes the keyboard again.
 */
import { Button, FieldError, Input } from '@vorn/ui';
import { useRef } from 'react';
import { type HeaderEntry, validateProviderHeaders } from '../rules/customProviderRules';
import { emptyHeader, newRow, type Row } from './customProviderForm';
import { onEnter, RemoveButton, TitleRow } from './ModelTable';

const rowClass = 'grid grid-cols-[minmax(0,1fr)_minmax(0,1fr)_3.5em] items-center gap-2 *:last:justify-self-end';

interface HeaderTableProps {
  headers: readonly Row<HeaderEntry>[];
  /**
   * Held by the parent and not here, so that saving the form can also take in a header that was
   * typed but not added.
   */
  newHeader: HeaderEntry;
  error: string | undefined;
  onHeaders: (headers: Row<HeaderEntry>[]) => void;
  onNewHeader: (header: HeaderEntry) => void;
  onError: (error: string | undefined) => void;
}

/**
 * Drives both the cells of a row and the inputs below them, which keeps the two in the same column
 * order. `as const` keeps the keys literal, so they can index a `HeaderEntry`.
 */
const inputs = [
  { key: 'key', label: 'Header name', placeholder: 'e.g. Authorization' },
  { key: 'value', label: 'Header value', placeholder: 'e.g. Bearer {env:API_TOKEN}' },
] as const;

export function HeaderTable({ headers, newHeader, error, onHeaders, onNewHeader, onError }: HeaderTableProps) {
  const addRow = useRef<HTMLDivElement>(null);
  const add = () => {
    const entry = { key: newHeader.key.trim(), value: newHeader.value.trim() };
    // The trimmed entry is checked together with the rows already there, so that a rule spanning
    // several headers can apply.
    const problem = validateProviderHeaders([...headers, entry]);
    // Called on success too: undefined then takes away the message of an earlier attempt. On a
    // problem the typed text stays, ready to be corrected.
    onError(problem);
    if (problem) return;
    // The row gets its id here, which serves as the React key.
    onHeaders([...headers, newRow(entry)]);
    onNewHeader(emptyHeader);
    // The next one is written there, and the button takes no keyboard without it.
    addRow.current?.querySelector('input')?.focus();
  };
  return (
    <div>
      <p className="text-muted-foreground">
        Header values are saved to your configuration. Use {'{env:MY_API_TOKEN}'} for secrets.
      </p>
      <div role="table" aria-label="Custom request headers" className="mt-1">
        <TitleRow titles={['Name', 'Value']} className={rowClass} />
        {headers.map((header, index) => (
          <div key={header.rowId} role="row" className={`${rowClass} h-9 border-b border-border-subtle`}>
            {inputs.map(({ key }) => (
              <span key={key} role="cell" title={header[key]} className="truncate font-mono text-xs">
                {header[key]}
              </span>
            ))}
            <span role="cell" className="flex">
              <RemoveButton
                label={`Remove header ${index + 1}`}
                onClick={() => onHeaders(headers.filter((other) => other !== header))}
              />
            </span>
          </div>
        ))}
      </div>
      <div ref={addRow} className={`${rowClass} h-11 pt-2`}>
        {inputs.map(({ key, label, placeholder }) => (
          <Input
            key={key}
            aria-label={label}
            aria-invalid={error !== undefined}
            placeholder={placeholder}
            autoComplete="off"
            spellCheck={false}
            className="h-control-sm"
            value={newHeader[key]}
            onChange={(event) => {
              // The spread keeps the other half: typing a value must not lose the name.
              onNewHeader({ ...newHeader, [key]: event.target.value });
              onError(undefined);
            }}
            onKeyDown={onEnter(add)}
          />
        ))}
        <Button variant="outline" size="sm" disabled={!newHeader.key.trim() || !newHeader.value.trim()} onClick={add}>
          Add
        </Button>
      </div>
      <FieldError className="pt-2">{error}</FieldError>
    </div>
  );
}
