import { type ReactNode, useId } from 'react';
import { FieldError } from '../forms/Field';
import { Input } from '../forms/Input';
import { styledPart } from '../styling/styledPart';

/** What belongs to a setting and is there only while it is on. Stands in the `below` of its row. */
export const SettingOptions = styledPart('div', 'setting-options', 'grid gap-3 pl-6');

interface SettingOptionProps {
  title: ReactNode;
  description?: ReactNode;
  /** The id of the control whose label the title is. */
  controlId: string;
  error?: string | undefined;
  /** The control. */
  children: ReactNode;
}

export const SettingOption = ({ title, description, controlId, error, children }: SettingOptionProps) => (
  <div data-slot="setting-option">
    <div className="flex items-center justify-between gap-6">
      <div className="min-w-0">
        <label htmlFor={controlId}>{title}</label>
        {description && <p className="leading-snug text-muted-foreground">{description}</p>}
      </div>
      <div className="flex flex-none items-center gap-2">{children}</div>
    </div>
    {error && <FieldError className="mt-1.5">{error}</FieldError>}
  </div>
);

interface DaysOptionProps extends Pick<SettingOptionProps, 'title' | 'description'> {
  /** As it was typed. */
  text: string;
  onTextChange: (text: string) => void;
  min: number;
  max: number;
  isValid: boolean;
}

/** A number of days. */
export function DaysOption({ title, description, text, onTextChange, min, max, isValid }: DaysOptionProps) {
  const id = useId();
  return (
    <SettingOption
      title={title}
      description={description}
      controlId={id}
      error={isValid ? undefined : `Enter a whole number of days from ${min} to ${max}.`}
    >
      {/* A field of type number would keep what is no number to itself. */}
      <Input
        id={id}
        inputMode="numeric"
        role="spinbutton"
        aria-valuemin={min}
        aria-valuemax={max}
        aria-valuenow={isValid ? Number(text) : undefined}
        aria-invalid={!isValid}
        value={text}
        onChange={({ target }) => onTextChange(target.value)}
        onKeyDown={(event) => {
          const step = { ArrowUp: 1, ArrowDown: -1 }[event.key];
          if (step === undefined || !isValid) return;
          event.preventDefault();
          onTextChange(String(Math.min(max, Math.max(min, Number(text) + step))));
        }}
        className="h-control-sm w-16 text-right tabular-nums"
      />
      days
    </SettingOption>
  );
}
