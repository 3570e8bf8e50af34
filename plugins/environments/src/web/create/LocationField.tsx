import { Autocomplete, ComboboxContent, ComboboxEmpty, ComboboxInput, ComboboxItem, ComboboxList } from '@vorn/ui';
import { Folder } from 'lucide-react';
import { useState } from 'react';

interface LocationFieldProps {
  id: string;
  value: string;
  onChange: (location: string) => void;
  /** Where conda makes its environments, the default first. */
  folders: readonly string[];
}

/** Any folder, with those on offer in which conda looks for environments. */
export function LocationField({ id, value, onChange, folders }: LocationFieldProps) {
  // The default stands there from the start, and would hide all others.
  const [hasTyped, setTyped] = useState(false);
  return (
    <Autocomplete
      items={folders}
      value={value}
      onValueChange={(next, { reason }) => {
        setTyped(reason === 'input-change');
        onChange(next);
      }}
      mode={hasTyped ? 'list' : 'none'}
      openOnInputClick
    >
      <ComboboxInput
        id={id}
        placeholder={folders[0] ?? '/path/to/envs'}
        spellCheck={false}
        data-qa-id="environments-create-location"
      />
      <ComboboxContent>
        <ComboboxEmpty>No matching locations.</ComboboxEmpty>
        <ComboboxList>
          {(folder: string) => (
            <ComboboxItem key={folder} value={folder}>
              <Folder className="shrink-0 text-muted-foreground" />
              <span className="truncate">{folder}</span>
              {folder === folders[0] && <span className="text-xs text-muted-foreground">default</span>}
            </ComboboxItem>
          )}
        </ComboboxList>
      </ComboboxContent>
    </Autocomplete>
  );
}
