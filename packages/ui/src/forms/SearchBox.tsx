import { Search } from 'lucide-react';
import { InputGroup, InputGroupAddon, InputGroupInput } from './InputGroup';

interface SearchBoxProps {
  /** What is searched: the placeholder, and the name for assistive technology. */
  label: string;
  value: string;
  onChange: (text: string) => void;
  size?: 'default' | 'sm';
  autoFocus?: boolean;
  'data-qa-id'?: string;
}

export const SearchBox = ({ label, value, onChange, size = 'sm', ...props }: SearchBoxProps) => (
  <InputGroup size={size} className="flex-1">
    <InputGroupAddon>
      <Search />
    </InputGroupAddon>
    <InputGroupInput
      {...props}
      value={value}
      placeholder={label}
      aria-label={label}
      onChange={({ target }) => onChange(target.value)}
      onKeyDown={(event) => {
        // Whoever searches in a form is not done with it.
        if (event.key === 'Enter') event.preventDefault();
      }}
    />
  </InputGroup>
);
