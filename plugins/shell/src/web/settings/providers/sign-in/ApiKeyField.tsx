/*
 * Shows a password input with a button that switches the text between hidden and readable. The
 * parent owns the value and hears of each edit through onChange, while the field itself remembers
 * only whether the text is readable.
 */
import { InputGroup, InputGroupAddon, InputGroupButton, InputGroupInput } from '@vorn/ui';
import { Eye, EyeOff } from 'lucide-react';
import { useState } from 'react';

interface ApiKeyFieldProps {
  id: string;
  value: string;
  placeholder?: string | undefined;
  /**
   * Sets only aria-invalid; the message itself has to be rendered elsewhere and linked through
   * describedBy.
   */
  invalid?: boolean | undefined;
  disabled?: boolean | undefined;
  autoFocus?: boolean | undefined;
  describedBy?: string | undefined;
  onChange: (value: string) => void;
}

/** A secret, hidden until the person wants to see it. */
export function ApiKeyField({
  id,
  value,
  placeholder,
  invalid = false,
  disabled,
  autoFocus,
  describedBy,
  onChange,
}: ApiKeyFieldProps) {
  // Starts hidden on every mount, so a dialog step that is left and opened again does not show the
  // key.
  const [isPlain, setPlain] = useState(false);
  return (
    <InputGroup>
      <InputGroupInput
        id={id}
        type={isPlain ? 'text' : 'password'}
        autoComplete="off"
        spellCheck={false}
        aria-invalid={invalid}
        aria-describedby={describedBy}
        {...{ value, placeholder, disabled, autoFocus }}
        onChange={(event) => onChange(event.target.value)}
      />
      <InputGroupAddon align="inline-end">
        <InputGroupButton
          size="icon-xs"
          aria-label={isPlain ? 'Hide API key' : 'Show API key'}
          aria-pressed={isPlain}
          disabled={disabled}
          className="text-muted-foreground hover:text-foreground aria-pressed:not-hover:bg-transparent"
          onClick={() => setPlain(!isPlain)}
        >
          {isPlain ? <EyeOff /> : <Eye />}
        </InputGroupButton>
      </InputGroupAddon>
    </InputGroup>
  );
}
