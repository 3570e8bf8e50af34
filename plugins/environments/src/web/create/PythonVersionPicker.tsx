/*
 * Lets a person pick a Python version from a searchable list, with Latest always on top. The list
 * works with plain strings, while the parent sees null for Latest, and the component translates in
 * both directions. It keeps no choice of its own: the value comes from the parent and changes go
 * back through onChange.
 */
import {
  Button,
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
  ComboboxTrigger,
  ComboboxValue,
} from '@vorn/ui';

/** Shown until the channels have said what they hold. Each of these is there in some version. */
export const DEFAULT_PYTHON_VERSIONS = ['3.13', '3.12', '3.11', '3.10', '3.9'];

const LATEST = 'Latest';

interface PythonVersionPickerProps {
  id: string;
  /** Null for the newest. */
  value: string | null;
  versions: readonly string[];
  onChange: (version: string | null) => void;
}

/**
 * Picking Latest reports null and picking 3.12 reports '3.12'. A null from the list itself is
 * ignored, as the parent would take it for Latest.
 */
export const PythonVersionPicker = ({ id, value, versions, onChange }: PythonVersionPickerProps) => (
  <Combobox
    items={[LATEST, ...versions]}
    value={value ?? LATEST}
    onValueChange={(next: string | null) => next !== null && onChange(next === LATEST ? null : next)}
  >
    <ComboboxTrigger
      id={id}
      aria-label="Python version"
      data-qa-id="environments-create-python"
      render={<Button variant="outline" className="w-full justify-between font-normal" />}
    >
      <ComboboxValue />
    </ComboboxTrigger>
    <ComboboxContent>
      <ComboboxInput
        showTrigger={false}
        placeholder="Search versions"
        aria-label="Search versions"
        data-qa-id="environments-create-python-search"
      />
      <ComboboxEmpty>No matching versions.</ComboboxEmpty>
      <ComboboxList>
        {(version: string) => (
          <ComboboxItem key={version} value={version}>
            {version}
          </ComboboxItem>
        )}
      </ComboboxList>
    </ComboboxContent>
  </Combobox>
);
