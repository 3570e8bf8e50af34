/*
 * Shows selects, comboboxes, an autocomplete and a searchable list of 3,000 entries. The smaller
 * pickers are uncontrolled and share their data and popup content through ModelSelect and
 * BranchList. LongMenu keeps the search text itself, filters the entries on each render and passes
 * the result on as groups.
 */
import { Autocomplete } from '../../popups/Autocomplete';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
} from '../../popups/Combobox';
import { VirtualCommand, VirtualCommandInput, VirtualCommandList } from '../../commands/VirtualCommand';
import { Select, SelectContent, SelectGroup, SelectItem, SelectTrigger, SelectValue } from '../../popups/Select';
import { useState } from 'react';
import { Section } from '../Sheet';

/**
 * Holds 43 names, the last 40 being fix/0 to fix/39, enough to make the popup scroll.
 */
const branches = [
  'main',
  'vorn/settings-schema',
  'vorn/login-test',
  ...Array.from({ length: 40 }, (_, n) => `fix/${n}`),
];
/**
 * Maps values to names; Select gets the whole object as items so that the trigger can show the
 * name for a value.
 */
const models = { qwen: 'Qwen3 8B', llama: 'Llama 3.2 3B', phi: 'Phi 4' };

/**
 * Extra props go to the trigger, and two of them also steer the Select: aria-invalid starts it
 * with null, so the placeholder shows, and disabled is passed to both parts. Otherwise it starts
 * with "qwen".
 */
const ModelSelect = ({ label, ...props }: { label: string } & Parameters<typeof SelectTrigger>[0]) => (
  <Select items={models} defaultValue={props['aria-invalid'] ? null : 'qwen'} disabled={props.disabled}>
    <SelectTrigger aria-label={label} {...props}>
      <SelectValue placeholder="Choose a model" />
    </SelectTrigger>
    <SelectContent>
      <SelectGroup>
        {Object.entries(models).map(([value, name]) => (
          <SelectItem key={value} value={value} disabled={value === 'phi'}>
            {name}
          </SelectItem>
        ))}
      </SelectGroup>
    </SelectContent>
  </Select>
);

/**
 * Takes no items itself; the function child is called with entries of the surrounding Combobox or
 * Autocomplete.
 */
const BranchList = () => (
  <ComboboxContent>
    <ComboboxEmpty>No branches</ComboboxEmpty>
    <ComboboxList>
      {(branch: string) => (
        <ComboboxItem key={branch} value={branch}>
          {branch}
        </ComboboxItem>
      )}
    </ComboboxList>
  </ComboboxContent>
);

const repositories = Array.from({ length: 3000 }, (_, n) => ({ id: `acme/repository-${n}` }));

function LongMenu() {
  const [search, setSearch] = useState('');
  // Case-sensitive, and an empty search matches everything. "Recent" is simply the first two
  // matches: searching 299 finds 13 entries, of which 299 and 1299 go there and 11 into the second
  // group. With two matches or fewer the second group is empty.
  const found = repositories.filter(({ id }) => id.includes(search));
  const groups = [
    { heading: 'Recent', entries: found.slice(0, 2) },
    { heading: 'All repositories', entries: found.slice(2) },
  ];
  return (
    <VirtualCommand
      label="Search repositories"
      {...{ groups, search }}
      onSelect={() => {}}
      renderEntry={({ id }) => id}
      className="h-auto"
    >
      <VirtualCommandInput value={search} onValueChange={setSearch} placeholder="Search 3,000 repositories" />
      <VirtualCommandList empty="No repositories found." className="max-h-40" />
    </VirtualCommand>
  );
}

export const Pickers = () => (
  <Section title="Pickers">
    <div className="flex flex-wrap items-center gap-3">
      <ModelSelect label="Model" />
      <ModelSelect label="Small model" size="sm" />
      <ModelSelect label="Missing model" aria-invalid />
      <ModelSelect label="Fixed model" disabled />
    </div>
    <Combobox items={branches}>
      <ComboboxInput placeholder="Choose a branch" aria-label="Branch" />
      <BranchList />
    </Combobox>
    <Combobox items={branches} defaultValue="main">
      <ComboboxInput aria-label="Base branch" showClear />
      <BranchList />
    </Combobox>
    <Combobox items={branches} defaultValue="main" disabled>
      <ComboboxInput aria-label="Fixed branch" disabled />
      <BranchList />
    </Combobox>
    <Autocomplete items={branches} openOnInputClick>
      <ComboboxInput placeholder="Any name, also a new one" aria-label="New branch" />
      <BranchList />
    </Autocomplete>
    <LongMenu />
  </Section>
);
