import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
  InputGroup,
  InputGroupAddon,
  InputGroupInput,
} from '@vorn/ui';
import { type LucideIcon, Search } from 'lucide-react';

interface SearchControlsProps<Choice extends string> {
  label: string;
  search: string;
  /** Whether the search is what people come for. */
  autoFocus?: boolean;
  onSearchChange: (search: string) => void;
  /** What the button beside the search does: it says so with the present choice. */
  action: string;
  icon: LucideIcon;
  /** Heads the choices. The first of them is the usual one. */
  title: string;
  options: readonly { value: Choice; label: string }[];
  choice: Choice;
  onChoose: (choice: Choice) => void;
}

/** Over a list of models: a search, and one more way to see what is looked for. */
export function SearchControls<Choice extends string>(props: SearchControlsProps<Choice>) {
  const {
    label,
    search,
    autoFocus = false,
    onSearchChange,
    action,
    icon: Icon,
    title,
    options,
    choice,
    onChoose,
  } = props;
  const isUsual = choice === options[0]?.value;
  return (
    <div className="flex items-center gap-2">
      <InputGroup size="sm">
        <InputGroupAddon>
          <Search />
        </InputGroupAddon>
        <InputGroupInput
          aria-label={label}
          autoFocus={autoFocus}
          placeholder="Search models"
          value={search}
          onChange={({ target }) => onSearchChange(target.value)}
        />
      </InputGroup>
      <DropdownMenu>
        <DropdownMenuTrigger
          render={
            <Button
              variant={isUsual ? 'outline' : 'secondary'}
              size="icon-sm"
              aria-label={`${action}: ${options.find(({ value }) => value === choice)?.label}`}
            />
          }
        >
          <Icon />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuGroup>
            <DropdownMenuLabel>{title}</DropdownMenuLabel>
            <DropdownMenuRadioGroup
              value={choice}
              onValueChange={(value) => {
                const option = options.find((one) => one.value === value);
                if (option) onChoose(option.value);
              }}
            >
              {options.map((option) => (
                <DropdownMenuRadioItem key={option.value} value={option.value} closeOnClick>
                  {option.label}
                </DropdownMenuRadioItem>
              ))}
            </DropdownMenuRadioGroup>
          </DropdownMenuGroup>
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  );
}
